import { runThread, threadFile } from '../../runtime/threads/run-thread.ts';
import { projectTasks } from './tasks.ts';

type Tasks = typeof projectTasks;

const file = threadFile('main/karar/yatirim/thread.ts', 'project-worker');
const lostMessage = 'Fizibiliteyi hesaplayan iş parçacığı beklenmedik biçimde sonlandı (kod ';

/** Up to here a project takes less time than a thread's start. */
const SHORT_PERIODS = 36;

export async function onProject<Task extends keyof Tasks>(
  task: Task,
  input: Parameters<Tasks[Task]>[0],
): Promise<ReturnType<Tasks[Task]>> {
  const run: (input: Parameters<Tasks[Task]>[0]) => unknown = projectTasks[task];
  const answer =
    input.input.periodCount > SHORT_PERIODS ? runThread({ file, task, input, lostMessage }) : run(input);
  // Both sides of the thread have the same task.
  return (await answer) as ReturnType<Tasks[Task]>;
}
