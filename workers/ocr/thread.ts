import { serveTask } from '../serve-task.ts';
import { ocrTasks } from './tasks.ts';

await serveTask(ocrTasks);
