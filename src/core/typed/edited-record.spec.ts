import { expect, it, vi } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { EditedRecord } from './edited-record';

vi.mock('./keep-typed', () => ({ keepTyped: () => undefined }));

interface Named {
  name: string;
  city: string;
}
function opened(held: Named, typed?: Partial<Named>) {
  const answers: { resolve: (record: Named) => void; reject: (error: Error) => void }[] = [];
  const read = () => new Promise<Named>((resolve, reject) => answers.push({ resolve, reject }));
  const keep = vi.fn();
  return {
    answers,
    keep,
    edited: new EditedRecord({ params: { typed }, keep }, { held, read, toForm: (record) => ({ ...record }) }),
  };
}

const settled = () => new Promise((resolve) => setTimeout(resolve));

it('shows what is stored by now around what was typed, also before a reload', async () => {
  const { answers, edited, keep } = opened({ name: 'Asha', city: 'Pune' }, { name: 'Asha Rao' });
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Pune' });
  edited.refresh();
  answers[0]!.resolve({ name: 'Asha', city: 'Delhi' });
  await settled();
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Delhi' });
  expect(edited.typed()).toEqual({ name: 'Asha Rao' });
  edited.take({ name: 'Asha Rao', city: 'Delhi' });
  expect(edited.typed()).toBeUndefined();
  expect(keep).toHaveBeenCalledWith({ typed: undefined });
});

it('saves what a colleague changed while the form was open as the colleague left it', async () => {
  const { answers, edited } = opened({ name: 'Asha', city: 'Pune' });
  edited.refresh();
  answers[0]!.resolve({ name: 'Asha', city: 'Pune' });
  await settled();
  edited.set({ name: 'Asha Rao' });
  const latest = edited.latest();
  answers[1]!.resolve({ name: 'Asha', city: 'Delhi' });
  expect(await latest).toEqual({ name: 'Asha', city: 'Delhi' });
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Delhi' });
});

it('is not fooled by a former answer that comes late', async () => {
  const { answers, edited } = opened({ name: 'Asha', city: 'Pune' });
  edited.refresh();
  edited.refresh();
  answers[1]!.resolve({ name: 'Asha', city: 'Delhi' });
  await settled();
  answers[0]!.resolve({ name: 'Asha', city: 'Goa' });
  await settled();
  expect(edited.form().city).toBe('Delhi');
});

it('saves nothing over a record that it could not read, and reads it again for the next attempt', async () => {
  const { answers, edited } = opened({ name: 'Asha', city: 'Pune' });
  const attempt = edited.latest();
  answers[0]!.reject(new Error('offline'));
  await expect(attempt).rejects.toThrow('offline');
  const next = edited.latest();
  answers[1]!.resolve({ name: 'Asha', city: 'Delhi' });
  expect((await next).city).toBe('Delhi');
});

it('shows what somebody stored between its look and its change', async () => {
  const { answers, edited } = opened({ name: 'Asha', city: 'Pune' }, { name: 'Asha Rao' });
  const refused = new ReportedError('PUT', 412);
  await expect(edited.sending(Promise.reject(refused))).rejects.toBe(refused);
  answers[0]!.resolve({ name: 'Asha', city: 'Delhi' });
  await settled();
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Delhi' });
});

it('lets a form of many parts say what is left of the typed ones beside what others stored', async () => {
  const merge = vi.fn(() => ({ city: 'Delhi, Goa' }));
  const source = { held: { name: 'Asha', city: 'Pune' }, read: () => Promise.resolve({ name: 'Asha', city: 'Delhi' }), merge };
  const edited = new EditedRecord<Named, Named>({ params: {}, keep: vi.fn() }, { ...source, toForm: (record) => ({ ...record }) });
  edited.set({ city: 'Goa' });
  await edited.latest();
  expect(merge).toHaveBeenCalledWith({ city: 'Goa' }, source.held, { name: 'Asha', city: 'Delhi' });
  expect(edited.form()).toEqual({ name: 'Asha', city: 'Delhi, Goa' });
});
