/** Scrolls to the field with this `data-field` attribute and focuses it. */
export function showField(page: HTMLElement, name: string): void {
  const marked = page.querySelector<HTMLElement>(`[data-field="${CSS.escape(name)}"]`);
  const inner = marked?.shadowRoot?.querySelector('button') ?? marked?.querySelector('input');
  const field = (inner ?? marked) as HTMLIonInputElement | null;
  field?.scrollIntoView({ block: 'center' });
  // Ionic's fields have `setFocus`, buttons don't
  if (field?.setFocus) void field.setFocus();
  else field?.focus();
}
