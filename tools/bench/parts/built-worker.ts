import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { ParseWorkerClient } from '#main/runtime/threads/parse-worker-client.ts';

const BUILT = join(import.meta.dirname, '..', '..', '..', 'dist', 'main', 'parse-worker.js');

/** The reading thread as it is shipped; from source it would spend its time on loading modules. */
export const builtWorker = () => new ParseWorkerClient(console, pathToFileURL(BUILT));
