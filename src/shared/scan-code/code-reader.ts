import { fetchCode } from '#core/pages/missing-file';

interface CodeReader {
  detect(source: HTMLVideoElement | Blob): Promise<{ rawValue: string }[]>;
}
/** The class `BarcodeDetector` of some browsers. TypeScript's types don't include it yet. */
interface BrowserReader {
  new (): CodeReader;
  getSupportedFormats(): Promise<string[]>;
}

/** The browser's reader for barcodes and QR codes. If it has none, or one that supports no format, the app loads its own. */
export async function codeReader(): Promise<CodeReader> {
  const Reader = (window as { BarcodeDetector?: BrowserReader }).BarcodeDetector;
  if (Reader && (await Reader.getSupportedFormats()).length) return new Reader();
  const { BarcodeDetector, prepareZXingModule } = await fetchCode(() => import('barcode-detector/ponyfill'));
  const locateFile = (name: string) => new URL(`assets/${name}`, document.baseURI).href;
  prepareZXingModule({ overrides: { locateFile } });
  return new BarcodeDetector();
}
