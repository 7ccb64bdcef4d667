import { parentPort, workerData } from 'node:worker_threads';
// registers all file generators
import '../domains';
import { generateFiles, type FileResponse, type FileRequest } from './worker';
import { Store } from './store';

parentPort!.on('message', (request: FileRequest) => parentPort!.postMessage(respond(request)));

function respond(request: FileRequest): FileResponse {
  // a new store for each request, because a store caches what it has read
  const store = new Store(workerData as string, { readsOnly: true });
  try {
    return { id: request.id, files: generateFiles(store, request) };
  } catch (error) {
    return { id: request.id, error: error as Error };
  } finally {
    store.close();
  }
}
