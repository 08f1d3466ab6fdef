import { serveTask } from '../serve-task.ts';
import { backupTasks } from './tasks.ts';

await serveTask(backupTasks);
