/** The content of the file as Base64, the format of uploads. */
export function base64(file: Blob): Promise<string> {
  return new Promise((read, fail) => {
    const reader = new FileReader();
    reader.onload = () => read((reader.result as string).split(',')[1] ?? '');
    reader.onerror = () => fail(reader.error!);
    reader.readAsDataURL(file);
  });
}
