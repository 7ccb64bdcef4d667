import { expect, it, vi } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { allStored, PictureQueue } from './picture-queue';

// only browsers have what it reads files with
vi.mock('#rules/files/base64', () => ({ base64: async (file: Blob) => btoa(await file.text()) }));

const data = (text: string) => `data:image/png;base64,${btoa(text)}`;

/** Answers come when the test says so, by what the picture holds. */
function queueWithAnswers() {
  const answers = new Map<string, { store: (address?: string) => void; fail: () => void }>();
  const queue = new PictureQueue(async (picture) => {
    const text = await picture.text();
    return new Promise((store, fail) => answers.set(text, { store, fail: () => fail(new ReportedError()) }));
  });
  const asked = async (text: string) => {
    await expect.poll(() => answers.has(text)).toBe(true);
    const answer = answers.get(text)!;
    answers.delete(text);
    return answer;
  };
  return { queue, asked };
}

it('gives each picture its own address, whatever order the answers come in', async () => {
  const { queue, asked } = queueWithAnswers();
  queue.load(['old.png', data('a'), data('b'), data('c')]);
  expect(queue.addresses()).toEqual(['old.png']);
  (await asked('c')).store('c.png');
  (await asked('a')).store('a.png');
  queue.remove(queue.pictures()[2]!);
  (await asked('b')).store('b.png');
  await queue.settled();
  expect(queue.addresses()).toEqual(['old.png', 'a.png', 'c.png']);
});

it('waits for a picture that was just chosen', async () => {
  const { queue, asked } = queueWithAnswers();
  void queue.add([new Blob(['a'], { type: 'image/png' })]);
  const sent = allStored(queue).then(() => queue.addresses());
  (await asked('a')).store('a.png');
  expect(await sent).toEqual(['a.png']);
});

it('keeps a picture whose upload failed, and sends it again', async () => {
  const { queue, asked } = queueWithAnswers();
  queue.load([data('a'), data('b')]);
  (await asked('a')).fail();
  (await asked('b')).store();
  await queue.settled();
  expect(queue.failed()).toEqual(queue.pictures());
  expect(queue.sources()).toEqual([data('a'), data('b')]);

  queue.send(queue.pictures()[0]!);
  expect(queue.failed()).toHaveLength(1);
  (await asked('a')).store('a.png');
  await queue.settled();
  expect(queue.addresses()).toEqual(['a.png']);
});
