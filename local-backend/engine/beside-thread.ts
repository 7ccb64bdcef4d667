import { parentPort, workerData } from 'node:worker_threads';
// registers all file generators
import '../domains';
import { makeFiles, type Outcome, type Question } from './beside';
import { Store } from './store';

parentPort!.on('message', (question: Question) => parentPort!.postMessage(answer(question)));

function answer(question: Question): Outcome {
  // a new store for each request, because a store caches what it has read
  const store = new Store(workerData as string, { readsOnly: true });
  try {
    return { id: question.id, files: makeFiles(store, question) };
  } catch (error) {
    return { id: question.id, error: error as Error };
  } finally {
    store.close();
  }
}
