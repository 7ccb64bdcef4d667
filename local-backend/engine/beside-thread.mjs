// a thread doesn't take over that its service can read TypeScript
import { register } from 'tsx/esm/api';

register();
await import('./beside-thread.ts');
