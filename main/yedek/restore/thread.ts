import { serveTask } from '#workers/serve-task.ts';
import { restoreTasks } from './tasks.ts';

await serveTask(restoreTasks);
