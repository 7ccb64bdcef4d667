export interface FileChoice {
  /** Types, as a file field takes them. */
  accept: string;
  multiple?: boolean;
  /** Opens the camera where there is one. */
  camera?: boolean;
}

/** The browser's own file chooser; empty when it is closed without a choice. It opens only within a tap. */
export function chooseFiles({ accept, multiple = false, camera = false }: FileChoice): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple, hidden: true });
  if (camera) input.setAttribute('capture', 'environment');
  // some phones forget a field that stands in no page
  document.body.append(input);
  return new Promise((chosen) => {
    for (const end of ['change', 'cancel'])
      input.addEventListener(end, () => {
        input.remove();
        chosen([...(input.files ?? [])]);
      });
    input.click();
  });
}
