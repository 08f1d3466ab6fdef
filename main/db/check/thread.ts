import { serveTask } from '#workers/serve-task.ts';
import { databaseTasks } from './tasks.ts';

await serveTask(databaseTasks);
