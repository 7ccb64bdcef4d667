import { afterNextRender, Component, type ElementRef, inject, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { askBeforeLeaving } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { settings } from '#core/backend/settings';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { UploadService } from '#blocks/files/upload.service';
import '../icons';

/** Colours that are easy to see on tyres, paint and rust. */
const PENS = [
  { colour: '#66db65', name: text('Green') },
  { colour: '#397bc1', name: text('Blue') },
  { colour: '#f2a20c', name: text('Yellow') },
  { colour: '#c45746', name: text('Red') },
];
/** In CSS pixels, so that lines look equally thick on pictures of any size. */
const LINE_WIDTH = 5;
const JPEG_QUALITY = 0.9;

/** Lets the user draw on a photo to point out a defect. The result is stored as a new picture. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, IonIcon],
  templateUrl: './image-signature.page.html',
  styleUrl: './image-signature.page.css',
})
export default class ImageSignaturePage {
  private readonly uploads = inject(UploadService);
  private readonly surface = viewChild.required<ElementRef<HTMLCanvasElement>>('surface');
  readonly page = pageRef<{ picture: Blob }, { image_url: string }>();
  readonly t = t;
  readonly pens = PENS;
  /** The chosen colour. Until the user chooses one, nothing can be drawn. */
  readonly pen = signal('');
  private picture?: ImageBitmap;
  private isUnsaved = !!this.page.params.picture;
  /** The current end of the line that the user is drawing. */
  private end?: { x: number; y: number };

  constructor() {
    const util = inject(UtilService);
    askBeforeLeaving(async () => !this.isUnsaved || util.confirmLoss());
    afterNextRender(() => void this.open());
  }

  private async open(): Promise<void> {
    const canvas = this.surface().nativeElement;
    const { clientWidth: width, clientHeight: height } = canvas.parentElement!;
    const source = this.page.params.picture ?? (await defaultPicture());
    // an unreadable picture leaves an empty sheet
    this.picture = source && (await createImageBitmap(source).catch(() => undefined));
    canvas.width = this.picture?.width ?? width;
    canvas.height = this.picture?.height ?? height;
    this.clear();
  }

  clear(): void {
    const brush = this.brush();
    // transparent parts of a picture would turn black in a JPEG
    brush.fillStyle = 'white';
    brush.fillRect(0, 0, brush.canvas.width, brush.canvas.height);
    if (this.picture) brush.drawImage(this.picture, 0, 0);
  }

  begin(event: PointerEvent): void {
    if (!this.pen() || !event.isPrimary) return;
    // the pointer may leave the picture and come back within one line
    this.surface().nativeElement.setPointerCapture(event.pointerId);
    this.end = this.positionOf(event);
    this.draw(event);
  }

  draw(event: PointerEvent): void {
    if (!this.end || !event.isPrimary) return;
    const next = this.positionOf(event);
    const brush = this.brush();
    Object.assign(brush, { strokeStyle: this.pen(), lineCap: 'round', lineWidth: LINE_WIDTH * this.scale() });
    brush.beginPath();
    brush.moveTo(this.end.x, this.end.y);
    brush.lineTo(next.x, next.y);
    brush.stroke();
    this.end = next;
    this.isUnsaved = true;
  }

  finish(): void {
    this.end = undefined;
  }

  save = userAction(async () => {
    const { canvas } = this.brush();
    const drawing = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', JPEG_QUALITY));
    const image_url = await this.uploads.upload(drawing!);
    if (!image_url) return;
    this.isUnsaved = false;
    this.page.close({ image_url });
  });

  private brush = () => this.surface().nativeElement.getContext('2d')!;
  /** Pixels of the picture per CSS pixel. */
  private scale(): number {
    const { width, clientWidth } = this.surface().nativeElement;
    return width / clientWidth;
  }
  private positionOf({ offsetX, offsetY }: PointerEvent) {
    return { x: offsetX * this.scale(), y: offsetY * this.scale() };
  }
}

async function defaultPicture(): Promise<Blob | undefined> {
  const response = settings.DRAWING_URL ? await fetch(settings.DRAWING_URL).catch(() => undefined) : undefined;
  return response?.ok ? response.blob() : undefined;
}
