import { inWorkerThread } from './engine/worker';
import { callBy, type Call } from './engine/call';
import { defineRecord, listOf, number, texts } from './engine/records';
import type { Store, StoredFile } from './engine/store';
import { keepFiles } from './files';

/** A request for files that aren't generated yet. It is stored so that the service continues with it after a restart. */
const Task = defineRecord('task', 'task_id', {}, { ...texts('name asked'), reach: listOf(number) });
type Finish = (store: Store, id: number) => Promise<void>;
const finishers = new Map<string, Finish>();

interface Work<A> {
  /** Generates the files. The caller has checked that the user may request them and that there is something to generate. */
  generate: (call: Call, params: A) => StoredFile[];
  /** Receives the addresses of the files, or `undefined` if generating them failed. */
  storeResult: (call: Call, params: A, links?: string[]) => void;
}

const logError = (error: unknown): undefined => void console.error(error);
/** If the result can't be stored, for example because the disk is full, the task is repeated at the next start. */
const start = (finish: Finish | undefined, store: Store, id: number): void => {
  if (store.isOpen) void finish?.(store, id).catch(logError);
};

/** For files that take long: the request is answered immediately, and a worker thread generates them. */
export function inBackground<A extends object>(name: string, { generate, storeResult }: Work<A>) {
  const findTask = (store: Store, id: number) => {
    const task = store.get(Task, id);
    return task && { call: { ...callBy(store, task), reach: task.reach! }, params: JSON.parse(task.asked!) as A };
  };
  const generateFiles = inWorkerThread(name, (store, id: number) => {
    const task = findTask(store, id);
    return task ? generate(task.call, task.params) : [];
  });
  const finish: Finish = async (store, id) => {
    const generated = await generateFiles(store, id).catch(logError);
    if (!store.isOpen) return;
    store.inTransaction(() => {
      const task = findTask(store, id);
      if (!task) return;
      storeResult(task.call, task.params, generated && keepFiles(store, generated));
      store.remove(id);
    });
  };
  finishers.set(name, finish);
  return ({ store, user, garage_ids, reach }: Call, params: A): void => {
    const { task_id } = store.add(Task, {
      name,
      asked: JSON.stringify(params),
      reach,
      garage_id: garage_ids[0],
      created_by: user.user_id,
    });
    // starts when the request has been stored
    setImmediate(() => start(finish, store, task_id));
  };
}

/** Continues with the tasks that were unfinished when the service stopped. */
export function resumeTasks(store: Store): void {
  for (const { name = '', task_id } of store.all(Task).reverse()) start(finishers.get(name), store, task_id);
}
