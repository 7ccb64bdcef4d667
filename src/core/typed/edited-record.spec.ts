import { Injector, runInInjectionContext } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { EditedRecord } from './edited-record';
import { mergedBy, mergedChoice } from './joined-choice';

vi.mock('./keep-typed', () => ({ keepTyped: () => undefined }));

interface Named {
  name: string;
  city: string;
}
const keepsMine = vi.fn<UtilService['askWhoseStays']>();
const injector = Injector.create({
  providers: [
    { provide: LoaderService, useFactory: () => new LoaderService() },
    { provide: UtilService, useValue: { askWhoseStays: keepsMine } },
  ],
});
type Params = ConstructorParameters<typeof EditedRecord<Named, Named>>;
const edit = (page: Params[0], source: Omit<Params[1], 'names'>) =>
  runInInjectionContext(
    injector,
    () => new EditedRecord(page, { names: { written: { name: 'Name' }, chosen: { city: 'City' } }, ...source }),
  );

function opened(held: Named, typed?: Partial<Named>, replaced?: Partial<Named>) {
  const answers: { resolve: (record: Named) => void; reject: (error: Error) => void }[] = [];
  const read = () => new Promise<Named>((resolve, reject) => answers.push({ resolve, reject }));
  const keep = vi.fn();
  return {
    answers,
    keep,
    edited: edit({ params: { typed, replaced }, keep }, { held, read, toForm: (record) => ({ ...record }) }),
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
  expect(keep).toHaveBeenCalledWith({ typed: undefined, replaced: undefined });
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

it.each([true, false])('joins a list that both have changed, and asks about the rows that both did: keeps mine (%s)', async (isMine) => {
  keepsMine.mockReset().mockResolvedValue(isMine);
  const conflicting = { typed: { city: 'Goa, Surat' }, replaced: { city: 'Pune' }, theirs: { city: 'Delhi, Surat' } };
  const merge = vi.fn(() => ({ ...conflicting, conflicts: [{ name: 'Coast', now: 'Delhi' }] }));
  const source = { held: { name: 'Asha', city: 'Pune' }, read: () => Promise.resolve({ name: 'Asha', city: 'Delhi' }), merge };
  const edited = edit({ params: {}, keep: vi.fn() }, { ...source, toForm: (record) => ({ ...record }) });
  edited.set({ city: 'Goa' });
  await edited.latest();
  expect(merge).toHaveBeenCalledWith({ typed: { city: 'Goa' }, before: source.held, stored: { name: 'Asha', city: 'Delhi' } });
  expect(keepsMine.mock.calls).toEqual([['Stored now: Delhi (Coast)']]);
  expect(edited.form()).toEqual({ name: 'Asha', city: isMine ? 'Goa, Surat' : 'Delhi, Surat' });
});

it.each([
  ['his own', true, 'Asha Rao'],
  ["the other's", false, 'Asha Nair'],
])('asks whoever typed what somebody else has changed, and stores %s', async (_, answer, name) => {
  const { answers, edited } = opened({ name: 'Asha', city: 'Pune' });
  edited.set({ name: 'Asha Rao' });
  // shown, but not yet asked about
  edited.refresh();
  answers[0]!.resolve({ name: 'Asha Nair', city: 'Delhi' });
  await settled();
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Delhi' });
  keepsMine.mockReset().mockResolvedValueOnce(undefined).mockResolvedValueOnce(answer);
  const save = () => {
    const saved = edited.latest();
    answers.at(-1)!.resolve({ name: 'Asha Nair', city: 'Delhi' });
    return saved;
  };
  await expect(save()).rejects.toThrow(ReportedError);
  await save();
  expect(keepsMine.mock.calls).toEqual([['Stored now: Asha Nair (Name)'], ['Stored now: Asha Nair (Name)']]);
  expect(edited.form()).toEqual({ name, city: 'Delhi' });
  await save();
  expect(keepsMine).toHaveBeenCalledTimes(2);
});

it('takes all that belongs to a change, and goes on with another record', async () => {
  const whole = (form: Named, stored: Named) => (form.name === stored.name ? {} : form);
  const latest = { name: 'Usha', city: 'Pune' };
  const source = { held: { name: 'Asha', city: 'Pune' }, read: () => Promise.resolve(latest), toForm: (record: Named) => ({ ...record }) };
  const edited = edit({ params: {}, keep: vi.fn() }, { ...source, changes: whole });
  edited.set({ name: 'Nisha', city: 'Goa' });
  keepsMine.mockReset().mockResolvedValueOnce(false);
  await edited.latest();
  expect(edited.form()).toEqual(latest);
  edited.set({ name: 'Nisha' });
  edited.open({ name: 'Ravi', city: 'Delhi' }, { typed: { name: 'Ravi K' }, replaced: { name: 'Ravi' } });
  expect([edited.form(), edited.typed(), edited.replaced()]).toEqual([
    { name: 'Ravi K', city: 'Delhi' },
    { name: 'Ravi K', city: 'Delhi' },
    { name: 'Ravi' },
  ]);
});

it('asks nobody about what he stored himself, before a reload or without an answer', async () => {
  keepsMine.mockReset();
  const { answers, edited } = opened({ name: 'Asha', city: 'Pune' }, { name: 'Asha Nair' }, { name: 'Asha Rao' });
  const first = edited.latest();
  answers[0]!.resolve({ name: 'Asha Rao', city: 'Pune' });
  await first;
  edited.set({ name: ' Asha Nair ' });
  await expect(edited.sending(Promise.reject(new ReportedError('PUT')))).rejects.toThrow();
  edited.set({ name: 'Asha' });
  const next = edited.latest();
  answers[1]!.resolve({ name: 'Asha Nair', city: 'Pune' });
  await next;
  expect(edited.form().name).toBe('Asha');
  expect(keepsMine).not.toHaveBeenCalled();
});

it('goes on as the form of what its first try stored, with what was typed since', async () => {
  const { edited } = opened({ name: '', city: '' });
  edited.set({ name: 'Asha', city: 'Pune' });
  await expect(edited.sending(Promise.reject(new ReportedError('POST')))).rejects.toThrow();
  edited.set({ city: 'Goa' });
  await expect(edited.sending(Promise.reject(new ReportedError('POST', 409)))).rejects.toThrow();
  edited.goOn({ name: 'ASHA', city: 'PUNE' });
  expect([edited.form(), edited.typed()]).toEqual([{ name: 'ASHA', city: 'Goa' }, { city: 'Goa' }]);
});

it('stores the former value again when another one was sent without an answer', async () => {
  keepsMine.mockReset();
  const { answers, edited } = opened({ name: 'Asha', city: 'Pune' });
  edited.set({ name: 'Usha' });
  await expect(edited.sending(Promise.reject(new ReportedError('PUT')))).rejects.toThrow();
  edited.set({ name: 'Asha' });
  const latest = edited.latest();
  answers[0]!.resolve({ name: 'Usha', city: 'Delhi' });
  await latest;
  expect(edited.form()).toEqual({ name: 'Asha', city: 'Delhi' });
  expect(keepsMine).not.toHaveBeenCalled();
});

interface Offer {
  days: string[];
  isLimited: boolean;
  customers: { id: number }[];
}
function offered(kept: Partial<Record<'typed' | 'replaced', Partial<Offer>>> = {}) {
  keepsMine.mockReset();
  const backend = { offer: { days: ['MON'], isLimited: true, customers: [{ id: 1 }] } as Offer };
  const source = {
    held: backend.offer,
    read: () => Promise.resolve(backend.offer),
    toForm: (offer: Offer) => ({ ...offer }),
    names: { written: {}, chosen: { isLimited: 'Customers', customers: 'Customers' } },
    lists: { days: { join: mergedChoice }, customers: { join: mergedBy(({ id }: { id: number }) => id), under: 'isLimited' as const } },
  };
  const page = { params: kept, keep: vi.fn() };
  return { backend, edited: runInInjectionContext(injector, () => new EditedRecord<Offer, Offer>(page, source)) };
}

it.each([
  ['typed on this visit', {}],
  ['typed before a reload', { typed: { days: ['MON', 'TUE'] }, replaced: { days: ['MON'] } }],
])('keeps the rows that each of two people has added or taken out, %s', async (_, kept) => {
  const { backend, edited } = offered(kept);
  edited.set({ days: ['MON', 'TUE'], customers: [{ id: 1 }, { id: 2 }] });
  backend.offer = { ...backend.offer, days: ['MON', 'WED'], customers: [{ id: 3 }] };
  await edited.latest();
  expect(edited.form()).toMatchObject({ days: ['MON', 'WED', 'TUE'], customers: [{ id: 3 }, { id: 2 }] });
  // what was joined once is theirs: they may take it back
  backend.offer = { ...backend.offer, days: ['MON'] };
  await edited.latest();
  expect(edited.form().days).toEqual(['MON', 'TUE']);
  // and once both have stored the same, nothing is typed any more
  backend.offer = edited.form();
  await edited.latest();
  backend.offer = { ...backend.offer, days: [] };
  await edited.latest();
  expect([edited.typed(), edited.form().days]).toEqual([undefined, []]);
  expect(keepsMine).not.toHaveBeenCalled();
});

it.each([true, false])('asks about a list that no longer counts since somebody else has changed what it belongs to: %s', async (isMine) => {
  const { backend, edited } = offered();
  edited.set({ customers: [{ id: 1 }, { id: 2 }] });
  backend.offer = { ...backend.offer, isLimited: false, customers: [] };
  keepsMine.mockResolvedValue(isMine);
  await edited.latest();
  expect(keepsMine.mock.calls).toEqual([['You have both changed: Customers']]);
  expect(edited.form()).toMatchObject(
    isMine ? { isLimited: true, customers: [{ id: 1 }, { id: 2 }] } : { isLimited: false, customers: [] },
  );
});

it.each([true, false])('asks about the rows of somebody else that would go with a switch: %s', async (isMine) => {
  const { backend, edited } = offered();
  edited.set({ isLimited: false });
  backend.offer = { ...backend.offer, customers: [{ id: 1 }, { id: 2 }] };
  keepsMine.mockResolvedValue(isMine);
  await edited.latest();
  expect(keepsMine.mock.calls).toEqual([['You have both changed: Customers']]);
  expect(edited.form()).toMatchObject({ isLimited: !isMine, customers: [{ id: 1 }, { id: 2 }] });
});

it('leaves out what somebody else has added and taken back since an answer got lost', async () => {
  const { backend, edited } = offered();
  edited.set({ days: ['MON', 'TUE'] });
  await expect(edited.sending(Promise.reject(new ReportedError('PUT')))).rejects.toThrow();
  for (const days of [
    ['MON', 'TUE', 'WED'],
    ['MON', 'TUE'],
  ]) {
    backend.offer = { ...backend.offer, days };
    await edited.latest();
    expect(edited.form().days).toEqual(days);
  }
  expect(keepsMine).not.toHaveBeenCalled();
});
