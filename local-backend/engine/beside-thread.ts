import { parentPort, workerData } from 'node:worker_threads';
// all that can be made
import '../domains';
import { makeFiles, type Outcome, type Question } from './beside';
import { Store } from './store';

parentPort!.on('message', (question: Question) => parentPort!.postMessage(answer(question)));

function answer(question: Question): Outcome {
  // a new one each time: nothing that an earlier question looked up is remembered
  const store = new Store(workerData as string, { readsOnly: true });
  try {
    return { id: question.id, files: makeFiles(store, question) };
  } catch (error) {
    return { id: question.id, error: error as Error };
  } finally {
    store.close();
  }
}
