export interface FileChoice {
  /** The value of the `accept` attribute. */
  accept: string;
  multiple?: boolean;
  /** Opens the camera if the device has one. */
  camera?: boolean;
}

/** Opens the browser's file chooser. Returns an empty list if the user cancels. Browsers open it only during a tap. */
export function chooseFiles({ accept, multiple = false, camera = false }: FileChoice): Promise<File[]> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple, hidden: true });
  if (camera) input.setAttribute('capture', 'environment');
  // some phones drop an input that isn't part of the page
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
