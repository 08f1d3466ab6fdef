import { serveTask } from '../serve-task.ts';
import { parseTasks } from './tasks.ts';

await serveTask(parseTasks);
