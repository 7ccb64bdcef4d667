import { computed, signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { mergedRows, rowsBy } from '#core/typed/joined-rows';
import { base64 } from '#rules/files/base64';
import { isPictureData } from '#rules/files/picture-rules';

export interface Picture {
  readonly id: number;
  /** What is shown: the address of a stored file, or the picture itself as data. */
  readonly source: string;
  /** Missing until the picture is stored. */
  readonly address?: string;
  readonly failed?: boolean;
}

/** Pictures that are shown at once and uploaded side by side, in the background. */
export class PictureQueue {
  private readonly shown = signal<readonly Picture[]>([]);
  private readonly uploads = new Map<number, Promise<void>>();
  private reading: Promise<unknown> = Promise.resolve();
  private latest = 0;

  readonly pictures = this.shown.asReadonly();
  /** The addresses of the stored pictures. */
  readonly addresses = computed(() => this.shown().flatMap(({ address }) => address ?? []));
  readonly failed = computed(() => this.shown().filter(({ failed }) => failed));
  /** All of them as texts, for `load`. */
  readonly sources = computed(() => this.shown().map(({ address, source }) => address ?? source));

  constructor(private readonly upload: (picture: Blob) => Promise<string | undefined>) {}

  /** Takes addresses of stored pictures, and data of pictures that still have to be sent. */
  load(sources: readonly string[]): void {
    this.shown.set(sources.map((source) => ({ id: ++this.latest, source, address: isPictureData(source) ? undefined : source })));
    for (const picture of this.shown()) if (!picture.address) this.send(picture);
  }

  /** Shows what others have added or taken out, beside what was changed here: `previous` was stored when these were loaded, `latest` is now. */
  follow(previous: readonly string[], latest: readonly string[]): void {
    const [own, was, is] = [this.sources(), previous, latest].map((sources) => rowsBy(sources, String, () => ''));
    const { rows } = mergedRows([own!, was!, is!]);
    const merged = [...rows.values()];
    if (String(merged) !== String(this.sources())) this.load(merged);
  }

  add(files: readonly Blob[]): Promise<void> {
    const added = this.read(files);
    this.reading = Promise.allSettled([this.reading, added]);
    return added;
  }
  private async read(files: readonly Blob[]): Promise<void> {
    const sources = await Promise.all(files.map(async (file) => `data:${file.type};base64,${await base64(file)}`));
    const pictures = sources.map((source) => ({ id: ++this.latest, source }));
    this.shown.update((before) => [...before, ...pictures]);
    for (const picture of pictures) this.send(picture);
  }

  send(picture: Picture): void {
    this.change(picture, { failed: false });
    const sent = fetch(picture.source)
      .then((answer) => answer.blob())
      .then(this.upload)
      .then(
        (address) => this.change(picture, address ? { address } : { failed: true }),
        (error: unknown) => {
          this.change(picture, { failed: true });
          if (!(error instanceof ReportedError)) throw error;
        },
      )
      .finally(() => this.uploads.delete(picture.id));
    this.uploads.set(picture.id, sent);
  }

  remove({ id }: Picture): void {
    this.shown.update((pictures) => pictures.filter((picture) => picture.id !== id));
  }

  /** Once no upload is under way any more. */
  async settled(): Promise<void> {
    await this.reading;
    await Promise.allSettled(this.uploads.values());
  }

  private change({ id }: Picture, changes: Partial<Picture>): void {
    this.shown.update((pictures) => pictures.map((picture) => (picture.id === id ? { ...picture, ...changes } : picture)));
  }
}

/** Sends again what has failed. False when a picture still isn't stored. */
export async function allStored(...queues: PictureQueue[]): Promise<boolean> {
  for (const queue of queues) for (const picture of queue.failed()) queue.send(picture);
  await Promise.all(queues.map((queue) => queue.settled()));
  return queues.every((queue) => !queue.failed().length);
}
