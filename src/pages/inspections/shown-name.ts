import { t } from '#core/words/translation';

/** Orders find their own fields under this name, in the list and in its section: it is a word of the app, which nobody changes. */
const OWN_FIELDS = 'ORDER';
export const isFixedName = (name: string) => name === OWN_FIELDS;
/** How a checklist or its section is shown. */
export const shownName = (name: string) => (isFixedName(name) ? t(name) : name);

/** What a section is stored as. Among the orders' own fields, the word that is shown for the fixed name means that name. */
export const sectionName = (typed: string, checklist: string) =>
  isFixedName(checklist) && typed.trim().toUpperCase() === t(OWN_FIELDS).toUpperCase() ? OWN_FIELDS : typed;
