import { beside } from './engine/beside';
import { callBy, type Call } from './engine/call';
import { defineRecord, listOf, number, texts } from './engine/records';
import type { Store, StoredFile } from './engine/store';
import { keepFiles } from './files';

/** What somebody asked for and is still to be made, so that the next start goes on where the service was stopped. */
const Task = defineRecord('task', 'task_id', {}, { ...texts('name asked'), reach: listOf(number) });
type Finish = (store: Store, id: number) => Promise<void>;
const finishers = new Map<string, Finish>();

interface Work<A> {
  /** Makes the files of what was asked for. Whether somebody may ask, and whether there is anything to make, is known before. */
  make: (call: Call, requested: A) => StoredFile[];
  /** Takes the addresses of the files; none when they couldn't be made. */
  take: (call: Call, requested: A, links?: string[]) => void;
}

const tell = (error: unknown): undefined => void console.error(error);
/** What can't be stored now, for example since the disk is full, is made anew at the next start. */
const start = (finish: Finish | undefined, store: Store, id: number): void => {
  if (store.isOpen) void finish?.(store, id).catch(tell);
};

/** Files that take long: the request is answered at once, they are made beside the others. */
export function madeLater<A extends object>(name: string, { make, take }: Work<A>) {
  const asked = (store: Store, id: number) => {
    const task = store.get(Task, id);
    return task && { call: { ...callBy(store, task), reach: task.reach! }, question: JSON.parse(task.asked!) as A };
  };
  const files = beside(name, (store, id: number) => {
    const one = asked(store, id);
    return one ? make(one.call, one.question) : [];
  });
  const finish: Finish = async (store, id) => {
    const made = await files(store, id).catch(tell);
    if (!store.isOpen) return;
    store.atOnce(() => {
      const one = asked(store, id);
      if (!one) return;
      take(one.call, one.question, made && keepFiles(store, made));
      store.remove(id);
    });
  };
  finishers.set(name, finish);
  return ({ store, user, garage_ids, reach }: Call, question: A): void => {
    const { task_id } = store.add(Task, {
      name,
      asked: JSON.stringify(question),
      reach,
      garage_id: garage_ids[0],
      created_by: user.user_id,
    });
    // when the request that asks for it is stored
    setImmediate(() => start(finish, store, task_id));
  };
}

/** Makes what was asked for before the service stopped. */
export function resumeMaking(store: Store): void {
  for (const { name = '', task_id } of store.all(Task).reverse()) start(finishers.get(name), store, task_id);
}
