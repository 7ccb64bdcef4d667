import { t } from '#core/words/translation';

/**
 * The name of the checklist with the garage's custom fields for orders, and of a section in it. Orders find the fields by this name, so it
 * can't be changed, and it is translated on the screen.
 */
const OWN_FIELDS = 'ORDER';
export const isFixedName = (name: string) => name === OWN_FIELDS;
/** The name of a checklist or section as it is shown. */
export const shownName = (name: string) => (isFixedName(name) ? t(name) : name);

/**
 * The name under which a section is stored. In the checklist with the custom fields, the translation of the fixed name is stored as the
 * fixed name.
 */
export const sectionName = (typed: string, checklist: string) =>
  isFixedName(checklist) && typed.trim().toUpperCase() === t(OWN_FIELDS).toUpperCase() ? OWN_FIELDS : typed;
