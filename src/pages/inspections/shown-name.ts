import { t } from '#core/words/translation';

/** Orders find their own fields under this name: it is a word of the app, which nobody changes. */
export const isFixedName = (name: string) => name === 'ORDER';
/** How a checklist or its section is shown. */
export const shownName = (name: string) => (isFixedName(name) ? t(name) : name);
