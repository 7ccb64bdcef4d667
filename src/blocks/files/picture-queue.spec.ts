import { expect, it, vi } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { uploadAll, PictureQueue } from './picture-queue';

// the original uses a class that only browsers have
vi.mock('#rules/files/base64', () => ({ base64: async (file: Blob) => btoa(await file.text()) }));

const data = (text: string) => `data:image/png;base64,${btoa(text)}`;

/** A queue whose uploads finish when the test says so. The test finds an upload by the picture's content. */
function queueWithUploads() {
  const uploads = new Map<string, { store: (address?: string) => void; fail: () => void }>();
  const queue = new PictureQueue(async (picture) => {
    const text = await picture.text();
    return new Promise((store, fail) => uploads.set(text, { store, fail: () => fail(new ReportedError()) }));
  });
  const uploadOf = async (text: string) => {
    await expect.poll(() => uploads.has(text)).toBe(true);
    const upload = uploads.get(text)!;
    uploads.delete(text);
    return upload;
  };
  return { queue, uploadOf };
}

it('gives each picture its own address, in whatever order the uploads finish', async () => {
  const { queue, uploadOf } = queueWithUploads();
  queue.load(['old.png', data('a'), data('b'), data('c')]);
  expect(queue.addresses()).toEqual(['old.png']);
  (await uploadOf('c')).store('c.png');
  (await uploadOf('a')).store('a.png');
  queue.remove(queue.pictures()[2]!);
  (await uploadOf('b')).store('b.png');
  await queue.settled();
  expect(queue.addresses()).toEqual(['old.png', 'a.png', 'c.png']);
});

it('waits for a picture that is still being read', async () => {
  const { queue, uploadOf } = queueWithUploads();
  void queue.add([new Blob(['a'], { type: 'image/png' })]);
  const sent = uploadAll(queue).then(() => queue.addresses());
  (await uploadOf('a')).store('a.png');
  expect(await sent).toEqual(['a.png']);
});

it('keeps a picture whose upload failed, and sends it again', async () => {
  const { queue, uploadOf } = queueWithUploads();
  queue.load([data('a'), data('b')]);
  (await uploadOf('a')).fail();
  (await uploadOf('b')).store();
  await queue.settled();
  expect(queue.failed()).toEqual(queue.pictures());
  expect(queue.sources()).toEqual([data('a'), data('b')]);

  queue.send(queue.pictures()[0]!);
  expect(queue.failed()).toHaveLength(1);
  (await uploadOf('a')).store('a.png');
  await queue.settled();
  expect(queue.addresses()).toEqual(['a.png']);
});
