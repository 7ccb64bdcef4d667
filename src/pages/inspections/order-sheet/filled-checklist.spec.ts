import { expect, it } from 'vitest';
import type { Checklist, FilledChecklist } from '#backend/checklists';
import { changeTask, conflictingTasks, enter, hasFinding, nameOf, sectionsOf, resolveConflicts, withEntered } from './filled-checklist';

const checkpoint = (id: number) => ({ id, task_desc: `Checkpoint ${id}`, data_type: 'color' as const });
const checklist = {
  checklist_id: 1,
  check_list_group_list: [
    { id: 10, group_name: 'Brakes', check_list_task_list: [checkpoint(1), checkpoint(2)] },
    { id: 11, group_name: 'Lights', check_list_task_list: [checkpoint(3)] },
  ],
} as Checklist;
const stored = {
  check_list_id: 1,
  groups: [
    { id: 10, group_name: 'Brakes', tasks: [{ ...checkpoint(1), value: 'red', remark: 'worn', image_url: 'a.jpg' }] },
    { id: 12, group_name: 'Gone', tasks: [{ ...checkpoint(3), value: 'green' }] },
  ],
} as FilledChecklist;

it('fills in the stored findings of checkpoints that still exist', () => {
  const found = sectionsOf(checklist, stored).map(({ tasks }) => tasks.map(({ value, remark, image_url }) => [value, remark, image_url]));
  expect(found).toEqual([[['red', 'worn', 'a.jpg'], Array(3)], [Array(3)]]);
});

it('starts empty with another checklist', () => expect(hasFinding(sectionsOf({ ...checklist, checklist_id: 2 }, stored))).toBe(false));

it.each([
  [{ value: 'green' }, true],
  [{ value: ' ' }, true],
  [{ value: '' }, false],
  [{ value: null, remark: 'worn', image_url: 'a.jpg' }, false],
])('a checkpoint with %j has a finding: %s', (found, expected) =>
  expect(hasFinding(changeTask(sectionsOf(checklist), 3, found))).toBe(expected),
);

it('merges the user’s input into the stored sheet, and finds conflicts with the findings of colleagues', () => {
  const read = sectionsOf(checklist, stored);
  const [worn, empty] = read[0]!.tasks;
  const entered = enter(enter(enter({}, worn!, { value: null }), worn!, { remark: 'new' }), empty!, { value: 'red' });
  const latest = (first: object, second: object) => changeTask(changeTask(read, 1, first), 2, second);
  const found = (sections: typeof read, input = entered) =>
    withEntered(sections, input)[0]!.tasks.map(({ value, remark }) => [value, remark]);

  const withoutConflict = latest({ image_url: 'b.jpg' }, { remark: 'leaks' });
  expect(found(withoutConflict)).toEqual([
    [null, 'new'],
    ['red', 'leaks'],
  ]);
  expect(conflictingTasks(withoutConflict, entered)).toEqual([]);
  expect(conflictingTasks(latest({ value: '' }, { value: 'red' }), entered)).toEqual([]);

  const withConflict = latest({ value: 'green' }, { value: 'yellow', remark: 'leaks' });
  const conflicts = conflictingTasks(withConflict, entered);
  expect(conflicts.map(nameOf)).toEqual(['Checkpoint 1 (Green, worn)', 'Checkpoint 2 (Yellow, leaks)']);
  // what this user has sent without getting a response is no conflict
  expect(conflictingTasks(withConflict, entered, enter({}, empty!, { value: 'yellow' })).map(({ id }) => id)).toEqual([1]);
  const finding = (keepsMine: boolean) => found(withConflict, resolveConflicts(entered, conflicts, keepsMine));
  expect(finding(true)).toEqual([
    [null, 'new'],
    ['red', 'leaks'],
  ]);
  expect(finding(false)).toEqual([
    ['green', 'new'],
    ['yellow', 'leaks'],
  ]);
  expect(conflictingTasks(withConflict, resolveConflicts(entered, conflicts, true))).toEqual([]);
});
