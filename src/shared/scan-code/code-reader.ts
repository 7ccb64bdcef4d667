import { fetchCode } from '#core/pages/missing-file';

interface CodeReader {
  detect(source: HTMLVideoElement | Blob): Promise<{ rawValue: string }[]>;
}
/** Not among the browser types yet. */
interface OwnReader {
  new (): CodeReader;
  getSupportedFormats(): Promise<string[]>;
}

/** The browser's own reader of barcodes and QR codes. Where it has none, or one that knows no format, the app brings one along. */
export async function codeReader(): Promise<CodeReader> {
  const Own = (window as { BarcodeDetector?: OwnReader }).BarcodeDetector;
  if (Own && (await Own.getSupportedFormats()).length) return new Own();
  const { BarcodeDetector, prepareZXingModule } = await fetchCode(() => import('barcode-detector/ponyfill'));
  const locateFile = (name: string) => new URL(`assets/${name}`, document.baseURI).href;
  prepareZXingModule({ overrides: { locateFile } });
  return new BarcodeDetector();
}
