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

/** Colours that stand out on tyres, paint and rust. */
const PENS = [
  { colour: '#66db65', name: text('Green') },
  { colour: '#397bc1', name: text('Blue') },
  { colour: '#f2a20c', name: text('Yellow') },
  { colour: '#c45746', name: text('Red') },
];
/** In points of the screen, so that a line is as thick on a large picture. */
const WIDTH = 5;
const QUALITY = 0.9;

/** Somebody points out on a photo what is wrong. What was drawn is stored as a picture of its own. */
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
  /** The chosen colour. Nothing is drawn without one. */
  readonly pen = signal('');
  private picture?: ImageBitmap;
  private isUnsaved = !!this.page.params.picture;
  /** Where the line that is being drawn ends. */
  private end?: { x: number; y: number };

  constructor() {
    const util = inject(UtilService);
    askBeforeLeaving(async () => !this.isUnsaved || util.confirmLoss());
    afterNextRender(() => void this.open());
  }

  private async open(): Promise<void> {
    const canvas = this.surface().nativeElement;
    const { clientWidth: width, clientHeight: height } = canvas.parentElement!;
    const input = this.page.params.picture ?? (await defaultPicture());
    // what can't be read leaves an empty sheet
    this.picture = input && (await createImageBitmap(input).catch(() => undefined));
    canvas.width = this.picture?.width ?? width;
    canvas.height = this.picture?.height ?? height;
    this.clear();
  }

  clear(): void {
    const brush = this.brush();
    // transparent places of a picture would turn black
    brush.fillStyle = 'white';
    brush.fillRect(0, 0, brush.canvas.width, brush.canvas.height);
    if (this.picture) brush.drawImage(this.picture, 0, 0);
  }

  begin(event: PointerEvent): void {
    if (!this.pen() || !event.isPrimary) return;
    // a line goes on outside the picture and comes back
    this.surface().nativeElement.setPointerCapture(event.pointerId);
    this.end = this.placeOf(event);
    this.draw(event);
  }

  draw(event: PointerEvent): void {
    if (!this.end || !event.isPrimary) return;
    const next = this.placeOf(event);
    const brush = this.brush();
    Object.assign(brush, { strokeStyle: this.pen(), lineCap: 'round', lineWidth: WIDTH * this.scale() });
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
    const drawn = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', QUALITY));
    const image_url = await this.uploads.upload(drawn!);
    if (!image_url) return;
    this.isUnsaved = false;
    this.page.close({ image_url });
  });

  private brush = () => this.surface().nativeElement.getContext('2d')!;
  /** Points of the picture in one of the screen. */
  private scale(): number {
    const { width, clientWidth } = this.surface().nativeElement;
    return width / clientWidth;
  }
  private placeOf({ offsetX, offsetY }: PointerEvent) {
    return { x: offsetX * this.scale(), y: offsetY * this.scale() };
  }
}

async function defaultPicture(): Promise<Blob | undefined> {
  const answer = settings.DRAWING_URL ? await fetch(settings.DRAWING_URL).catch(() => undefined) : undefined;
  return answer?.ok ? answer.blob() : undefined;
}
