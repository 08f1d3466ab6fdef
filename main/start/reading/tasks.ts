import type { SessionUser } from '#shared/access/session-user.ts';
import { openDatabase } from '../../db/connection.ts';
import { Router } from '../../router/router.ts';
import type { Logger } from '../../runtime/log/logger.ts';
import { SessionManager } from '../../security/session-manager.ts';
import { registerReadingServices } from './services.ts';

interface Call {
  file: string;
  name: string;
  payload: unknown;
  user: SessionUser;
  now: string;
}

/** What fails here is asked again on the main thread, which writes it to the log. */
const silent: Logger = { dir: '', info() {}, warn() {}, error() {} };

let database = openDatabase();
let now = new Date(0);
const clock = () => now;
const sessions = new SessionManager({ clock });
const router = new Router({
  get database() {
    return database;
  },
  ...{ sessions, clock, logger: silent, emit() {} },
});
registerReadingServices(router);

export const readingTasks = {
  async read(call: Call): Promise<unknown> {
    now = new Date(call.now);
    // A connection for each call: what is remembered of a database can't be older than the call.
    database = openDatabase(call.file, { readonly: true });
    try {
      sessions.start(call.user);
      return await router.execute(call.name, call.payload);
    } finally {
      sessions.end('cikis');
      database.close();
    }
  },
};
