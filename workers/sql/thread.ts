import { serveTask } from '../serve-task.ts';
import { sqlTasks } from './tasks.ts';

await serveTask(sqlTasks);
