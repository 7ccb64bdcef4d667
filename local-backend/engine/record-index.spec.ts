import { expect, it } from 'vitest';
import { defineRecord, text } from './records';
import { Store } from './store';

const Note = defineRecord('note', 'note_id', { colour: text, details: text });
Note.foundBy.add('colour');

function begin() {
  const store = new Store(':memory:');
  const notes = ['red', 'green', 'blue'].map((colour) => store.add(Note, { colour, details: 'long text', garage_id: 1 }));
  return { store, notes, colours: () => store.indexEntries(Note).map(({ colour }) => colour) };
}

it('is updated with each change, and contains only the members used by searches', () => {
  const { store, notes, colours } = begin();
  expect(store.indexEntries(Note)[0]).toEqual({ note_id: notes[0]!.note_id, garage_id: 1, colour: 'red' });
  store.save(Note, { ...notes[1]!, colour: 'white' });
  store.remove(notes[0]!.note_id);
  store.add(Note, { colour: 'black' });
  expect(colours()).toEqual(['white', 'blue', 'black']);
});

it.each(['before', 'meanwhile'])('undoes changes of a failed transaction, if the records were first read %s', (when) => {
  const { store, notes, colours } = begin();
  if (when === 'before') colours();
  const refused = () =>
    store.inTransaction(() => {
      store.add(Note, { colour: 'black' });
      store.save(Note, { ...notes[2]!, colour: 'white' });
      store.remove(notes[1]!.note_id);
      expect(colours()).toEqual(['red', 'white', 'black']);
      throw new Error('Refused');
    });
  expect(refused).toThrow('Refused');
  expect(colours()).toEqual(['red', 'green', 'blue']);
});
