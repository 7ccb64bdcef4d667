import { Injector, runInInjectionContext } from '@angular/core';
import { expect, it, vi } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { EditedRecord } from './edited-record';
import { mergeByKey, mergeChoices } from './merge-choices';

vi.mock('./keep-typed', () => ({ keepTyped: () => undefined }));

interface Named {
  name: string;
  city: string;
}
const keepsMine = vi.fn<UtilService['askToKeepMine']>();
const injector = Injector.create({
  providers: [
    { provide: LoaderService, useFactory: () => new LoaderService() },
    { provide: UtilService, useValue: { askToKeepMine: keepsMine } },
  ],
});
type Params = ConstructorParameters<typeof EditedRecord<Named, Named>>;
const edit = (page: Params[0], source: Omit<Params[1], 'names'>) =>
  runInInjectionContext(
    injector,
    () => new EditedRecord(page, { names: { withValue: { name: 'Name' }, withoutValue: { city: 'City' } }, ...source }),
  );

function opened(initial: Named, typed?: Partial<Named>, replaced?: Partial<Named>) {
  const responses: { resolve: (record: Named) => void; reject: (error: Error) => void }[] = [];
  const read = () => new Promise<Named>((resolve, reject) => responses.push({ resolve, reject }));
  const keep = vi.fn();
  return {
    responses,
    keep,
    edited: edit({ params: { typed, replaced }, keep }, { initial, read, toForm: (record) => ({ ...record }) }),
  };
}

const settled = () => new Promise((resolve) => setTimeout(resolve));

it('shows the latest stored values and the typed ones, even after a reload', async () => {
  const { responses, edited, keep } = opened({ name: 'Asha', city: 'Pune' }, { name: 'Asha Rao' });
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Pune' });
  edited.refresh();
  responses[0]!.resolve({ name: 'Asha', city: 'Delhi' });
  await settled();
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Delhi' });
  expect(edited.typed()).toEqual({ name: 'Asha Rao' });
  edited.markSaved({ name: 'Asha Rao', city: 'Delhi' });
  expect(edited.typed()).toBeUndefined();
  expect(keep).toHaveBeenCalledWith({ typed: undefined, replaced: undefined });
});

it("doesn't overwrite what a colleague has changed while the form was open", async () => {
  const { responses, edited } = opened({ name: 'Asha', city: 'Pune' });
  edited.refresh();
  responses[0]!.resolve({ name: 'Asha', city: 'Pune' });
  await settled();
  edited.set({ name: 'Asha Rao' });
  const latest = edited.latest();
  responses[1]!.resolve({ name: 'Asha', city: 'Delhi' });
  expect(await latest).toEqual({ name: 'Asha', city: 'Delhi' });
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Delhi' });
});

it('ignores a late response to an earlier request', async () => {
  const { responses, edited } = opened({ name: 'Asha', city: 'Pune' });
  edited.refresh();
  edited.refresh();
  responses[1]!.resolve({ name: 'Asha', city: 'Delhi' });
  await settled();
  responses[0]!.resolve({ name: 'Asha', city: 'Goa' });
  await settled();
  expect(edited.form().city).toBe('Delhi');
});

it("doesn't save if the record can't be read, and reads it again for the next attempt", async () => {
  const { responses, edited } = opened({ name: 'Asha', city: 'Pune' });
  const attempt = edited.latest();
  responses[0]!.reject(new Error('offline'));
  await expect(attempt).rejects.toThrow('offline');
  const next = edited.latest();
  responses[1]!.resolve({ name: 'Asha', city: 'Delhi' });
  expect((await next).city).toBe('Delhi');
});

it("shows a colleague's change that was stored just before saving", async () => {
  const { responses, edited } = opened({ name: 'Asha', city: 'Pune' }, { name: 'Asha Rao' });
  const refused = new ReportedError('PUT', 412);
  await expect(edited.trackSave(Promise.reject(refused))).rejects.toBe(refused);
  responses[0]!.resolve({ name: 'Asha', city: 'Delhi' });
  await settled();
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Delhi' });
});

it.each([true, false])(
  'merges a list that both have changed, and asks about rows that both have changed: keeps mine (%s)',
  async (isMine) => {
    keepsMine.mockReset().mockResolvedValue(isMine);
    const conflicting = { typed: { city: 'Goa, Surat' }, replaced: { city: 'Pune' }, theirs: { city: 'Delhi, Surat' } };
    const merge = vi.fn(() => ({ ...conflicting, conflicts: [{ name: 'Coast', now: 'Delhi' }] }));
    const source = { initial: { name: 'Asha', city: 'Pune' }, read: () => Promise.resolve({ name: 'Asha', city: 'Delhi' }), merge };
    const edited = edit({ params: {}, keep: vi.fn() }, { ...source, toForm: (record) => ({ ...record }) });
    edited.set({ city: 'Goa' });
    await edited.latest();
    expect(merge).toHaveBeenCalledWith({ typed: { city: 'Goa' }, before: source.initial, stored: { name: 'Asha', city: 'Delhi' } });
    expect(keepsMine.mock.calls).toEqual([['Saved now: Delhi (Coast)']]);
    expect(edited.form()).toEqual({ name: 'Asha', city: isMine ? 'Goa, Surat' : 'Delhi, Surat' });
  },
);

it.each([
  ["the user's", true, 'Asha Rao'],
  ["the colleague's", false, 'Asha Nair'],
])('asks whose change to keep if both have changed a value, and stores %s', async (_, answer, name) => {
  const { responses, edited } = opened({ name: 'Asha', city: 'Pune' });
  edited.set({ name: 'Asha Rao' });
  // the change is shown, but the user hasn't been asked about it yet
  edited.refresh();
  responses[0]!.resolve({ name: 'Asha Nair', city: 'Delhi' });
  await settled();
  expect(edited.form()).toEqual({ name: 'Asha Rao', city: 'Delhi' });
  keepsMine.mockReset().mockResolvedValueOnce(undefined).mockResolvedValueOnce(answer);
  const save = () => {
    const saved = edited.latest();
    responses.at(-1)!.resolve({ name: 'Asha Nair', city: 'Delhi' });
    return saved;
  };
  await expect(save()).rejects.toThrow(ReportedError);
  await save();
  expect(keepsMine.mock.calls).toEqual([['Saved now: Asha Nair (Name)'], ['Saved now: Asha Nair (Name)']]);
  expect(edited.form()).toEqual({ name, city: 'Delhi' });
  await save();
  expect(keepsMine).toHaveBeenCalledTimes(2);
});

it('restores all values that belong to a change, and can show another record', async () => {
  const whole = (form: Named, stored: Named) => (form.name === stored.name ? {} : form);
  const latest = { name: 'Usha', city: 'Pune' };
  const source = {
    initial: { name: 'Asha', city: 'Pune' },
    read: () => Promise.resolve(latest),
    toForm: (record: Named) => ({ ...record }),
  };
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

it("doesn't ask about values that the user has stored, before a reload or without a response", async () => {
  keepsMine.mockReset();
  const { responses, edited } = opened({ name: 'Asha', city: 'Pune' }, { name: 'Asha Nair' }, { name: 'Asha Rao' });
  const first = edited.latest();
  responses[0]!.resolve({ name: 'Asha Rao', city: 'Pune' });
  await first;
  edited.set({ name: ' Asha Nair ' });
  await expect(edited.trackSave(Promise.reject(new ReportedError('PUT')))).rejects.toThrow();
  edited.set({ name: 'Asha' });
  const next = edited.latest();
  responses[1]!.resolve({ name: 'Asha Nair', city: 'Pune' });
  await next;
  expect(edited.form().name).toBe('Asha');
  expect(keepsMine).not.toHaveBeenCalled();
});

it('continues with the record that the first attempt has stored, and keeps what was typed since', async () => {
  const { edited } = opened({ name: '', city: '' });
  edited.set({ name: 'Asha', city: 'Pune' });
  await expect(edited.trackSave(Promise.reject(new ReportedError('POST')))).rejects.toThrow();
  edited.set({ city: 'Goa' });
  await expect(edited.trackSave(Promise.reject(new ReportedError('POST', 409)))).rejects.toThrow();
  edited.continueWith({ name: 'ASHA', city: 'PUNE' });
  expect([edited.form(), edited.typed()]).toEqual([{ name: 'ASHA', city: 'Goa' }, { city: 'Goa' }]);
});

it('saves a restored value if another one was sent without a response', async () => {
  keepsMine.mockReset();
  const { responses, edited } = opened({ name: 'Asha', city: 'Pune' });
  edited.set({ name: 'Usha' });
  await expect(edited.trackSave(Promise.reject(new ReportedError('PUT')))).rejects.toThrow();
  edited.set({ name: 'Asha' });
  const latest = edited.latest();
  responses[0]!.resolve({ name: 'Usha', city: 'Delhi' });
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
    initial: backend.offer,
    read: () => Promise.resolve(backend.offer),
    toForm: (offer: Offer) => ({ ...offer }),
    names: { withValue: {}, withoutValue: { isLimited: 'Customers', customers: 'Customers' } },
    lists: {
      days: { merge: mergeChoices },
      customers: { merge: mergeByKey(({ id }: { id: number }) => id), enabledBy: 'isLimited' as const },
    },
  };
  const page = { params: kept, keep: vi.fn() };
  return { backend, edited: runInInjectionContext(injector, () => new EditedRecord<Offer, Offer>(page, source)) };
}

it.each([
  ['if the user has just changed the list', {}],
  ['if the user has changed it before a reload', { typed: { days: ['MON', 'TUE'] }, replaced: { days: ['MON'] } }],
])('merges the rows that two users have added or removed, %s', async (_, kept) => {
  const { backend, edited } = offered(kept);
  edited.set({ days: ['MON', 'TUE'], customers: [{ id: 1 }, { id: 2 }] });
  backend.offer = { ...backend.offer, days: ['MON', 'WED'], customers: [{ id: 3 }] };
  await edited.latest();
  expect(edited.form()).toMatchObject({ days: ['MON', 'WED', 'TUE'], customers: [{ id: 3 }, { id: 2 }] });
  // after merging, the row is the colleague's, who may remove it again
  backend.offer = { ...backend.offer, days: ['MON'] };
  await edited.latest();
  expect(edited.form().days).toEqual(['MON', 'TUE']);
  // once both have stored the same, it no longer counts as typed
  backend.offer = edited.form();
  await edited.latest();
  backend.offer = { ...backend.offer, days: [] };
  await edited.latest();
  expect([edited.typed(), edited.form().days]).toEqual([undefined, []]);
  expect(keepsMine).not.toHaveBeenCalled();
});

it.each([true, false])('asks about a changed list that a colleague has disabled: keeps mine (%s)', async (isMine) => {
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

it.each([true, false])('asks before disabling a list in which a colleague has added rows: keeps mine (%s)', async (isMine) => {
  const { backend, edited } = offered();
  edited.set({ isLimited: false });
  backend.offer = { ...backend.offer, customers: [{ id: 1 }, { id: 2 }] };
  keepsMine.mockResolvedValue(isMine);
  await edited.latest();
  expect(keepsMine.mock.calls).toEqual([['You have both changed: Customers']]);
  expect(edited.form()).toMatchObject({ isLimited: !isMine, customers: [{ id: 1 }, { id: 2 }] });
});

it("doesn't restore rows that a colleague has added and removed after a response was lost", async () => {
  const { backend, edited } = offered();
  edited.set({ days: ['MON', 'TUE'] });
  await expect(edited.trackSave(Promise.reject(new ReportedError('PUT')))).rejects.toThrow();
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
