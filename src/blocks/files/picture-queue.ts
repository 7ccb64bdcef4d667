import { computed, signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { mergeRows, keyRows } from '#core/typed/merge-rows';
import { base64 } from '#rules/files/base64';
import { isPictureData } from '#rules/files/picture-rules';

export interface Picture {
  readonly id: number;
  /** The address of a stored picture, or the picture itself as a data URL. */
  readonly source: string;
  /** Undefined until the picture is stored. */
  readonly address?: string;
  readonly failed?: boolean;
}

/** Pictures that are shown immediately and uploaded in the background, several at once. */
export class PictureQueue {
  private readonly shown = signal<readonly Picture[]>([]);
  private readonly uploads = new Map<number, Promise<void>>();
  private reading: Promise<unknown> = Promise.resolve();
  private latest = 0;

  readonly pictures = this.shown.asReadonly();
  readonly addresses = computed(() => this.shown().flatMap(({ address }) => address ?? []));
  readonly failed = computed(() => this.shown().filter(({ failed }) => failed));
  /** All pictures as texts, in the format that `load` accepts. */
  readonly sources = computed(() => this.shown().map(({ address, source }) => address ?? source));

  constructor(private readonly upload: (picture: Blob) => Promise<string | undefined>) {}

  /** Shows these pictures, which are addresses of stored ones or data URLs. The latter are uploaded. */
  load(sources: readonly string[]): void {
    this.shown.set(sources.map((source) => ({ id: ++this.latest, source, address: isPictureData(source) ? undefined : source })));
    for (const picture of this.shown()) if (!picture.address) this.send(picture);
  }

  /**
   * Adds and removes what colleagues have added and removed, and keeps the user's own changes. `previous` was stored when these pictures
   * were loaded, `latest` is stored now.
   */
  follow(previous: readonly string[], latest: readonly string[]): void {
    const [mine, before, stored] = [this.sources(), previous, latest].map((sources) => keyRows(sources, String, () => ''));
    const { rows } = mergeRows([mine!, before!, stored!]);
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
      .then((response) => response.blob())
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

  /** Waits until all uploads have finished. */
  async settled(): Promise<void> {
    await this.reading;
    await Promise.allSettled(this.uploads.values());
  }

  private change({ id }: Picture, changes: Partial<Picture>): void {
    this.shown.update((pictures) => pictures.map((picture) => (picture.id === id ? { ...picture, ...changes } : picture)));
  }
}

/** Uploads failed pictures again and waits for all. Returns false if a picture still isn't stored. */
export async function uploadAll(...queues: PictureQueue[]): Promise<boolean> {
  for (const queue of queues) for (const picture of queue.failed()) queue.send(picture);
  await Promise.all(queues.map((queue) => queue.settled()));
  return queues.every((queue) => !queue.failed().length);
}
