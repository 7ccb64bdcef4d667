/** Brings the field marked with `data-field` into sight and puts the cursor there. */
export function showField(page: HTMLElement, name: string): void {
  const marked = page.querySelector<HTMLElement>(`[data-field="${CSS.escape(name)}"]`);
  const within = marked?.shadowRoot?.querySelector('button') ?? marked?.querySelector('input');
  const field = (within ?? marked) as HTMLIonInputElement | null;
  field?.scrollIntoView({ block: 'center' });
  // those without it are buttons
  if (field?.setFocus) void field.setFocus();
  else field?.focus();
}
