import { serveTask } from '#workers/serve-task.ts';
import { projectTasks } from './tasks.ts';

await serveTask(projectTasks);
