import type { SessionUser } from '#shared/access/session-user.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { DatabaseHandle } from '../../db/connection.ts';
import { countCompanies } from '../../db/stores/sirket/companies.ts';
import { dataStateOf } from '../../ozet/overview/view-cache.ts';
import type { AsideRead, ReadAside } from '../../router/read-aside.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { KeptThread } from '../../runtime/threads/kept-thread.ts';
import { threadFile } from '../../runtime/threads/run-thread.ts';
import type { readingTasks } from './tasks.ts';

/** With fewer companies the views of all of them are ready before the thread would have started. */
export const LARGE_OFFICE = 20;
/** One may take a hundred megabytes. */
const KEPT_ANSWERS = 4;
const IN_MEMORY = ':memory:';
const LOST_MESSAGE = 'Kayıtları okuyan iş parçacığı beklenmedik biçimde sonlandı (kod ';

type Input = Parameters<typeof readingTasks.read>[0];

/**
 * In a large office a view of all companies reads for a second or more, which no window can wait for: a thread with a
 * connection of its own does it. The last answers are kept until something is written.
 */
export function createReader({ file, db }: DatabaseHandle, logger: Pick<Logger, 'warn'>): ReadAside {
  const thread = new KeptThread(
    threadFile('main/start/reading/thread.ts', 'reading/reading-worker'),
    LOST_MESSAGE,
  );
  const answers = new Map<string, { state: string; output: Promise<unknown> }>();

  /** A question that is asked again meanwhile waits for the same answer. */
  function ask({ name, payload, user, now }: AsideRead): Promise<unknown> {
    const key = JSON.stringify([name, payload, user, localDateIso(now)]);
    const state = dataStateOf(db);
    for (const [old, answer] of answers) if (answer.state !== state) answers.delete(old);
    const input: Input = { file, name, payload, user, now: now.toISOString() };
    const output = answers.get(key)?.output ?? thread.run('read', input);
    answers.delete(key);
    answers.set(key, { state, output });
    for (const oldest of [...answers.keys()].slice(0, -KEPT_ANSWERS)) answers.delete(oldest);
    output.catch(() => answers.delete(key));
    return output;
  }

  async function read(call: AsideRead): Promise<{ output: unknown } | null> {
    try {
      return { output: await ask(call) };
    } catch (error) {
      // A refusal is the answer. Whatever else went wrong there is tried here, where it is logged in full.
      if (error instanceof ZvError && error.code !== 'IC_HATA') throw error;
      logger.warn(`${call.name} ayrı iş parçacığında okunamadı.`, error);
      return null;
    }
  }

  const inReach = ({ allCompanies, companyIds }: SessionUser) =>
    allCompanies ? countCompanies(db) : companyIds.length;
  return async (call) => (file === IN_MEMORY || inReach(call.user) < LARGE_OFFICE ? null : read(call));
}
