import { serveTask } from '../serve-task.ts';
import { reportTasks } from './tasks.ts';

await serveTask(reportTasks);
