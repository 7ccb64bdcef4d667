import { t } from '#core/words/translation';

/** How a checklist or its section is shown. Orders find their own fields under the name "ORDER", which is a word of the app. */
export const shownName = (name: string) => (name === 'ORDER' ? t('ORDER') : name);
