import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { appDataDir } from '#shell/folders.ts';
import { createShell } from '#shell/shell.ts';
import { registerCompanyService } from './companies/service.ts';
import { openDatabase } from './db/connection.ts';
import { initialStepSql } from './db/schema/initial-step.ts';
import { registerPeriodService } from './periods/service.ts';
import { Router } from './router/router.ts';
import { SessionManager } from './security/session-manager.ts';
import { createMainWindow } from './window/main-window.ts';

const dataDir = join(appDataDir, 'Zevra', 'Veriler');
mkdirSync(dataDir, { recursive: true });
const database = openDatabase(join(dataDir, 'iskelet.sqlite'));
if (!database.sqlite.prepare("SELECT 1 FROM sqlite_master WHERE name = 'companies'").get())
  database.sqlite.exec(initialStepSql());

const sessions = new SessionManager();
sessions.start({
  id: 'iskelet',
  username: 'iskelet',
  displayName: 'İskelet',
  role: 'sahip',
  permissions: [],
  allCompanies: true,
  companyIds: [],
  modules: ['yonetim'],
  mustChangePassword: false,
  previousLoginAt: null,
});
const router = new Router({
  database,
  sessions,
  clock: () => new Date(),
  emit: () => {},
  logger: { dir: '', info: console.info, warn: console.warn, error: console.error },
});
registerCompanyService(router);
registerPeriodService(router);

const shell = createShell({ name: 'Zevra', stateDir: join(appDataDir, 'Zevra', 'Pencere') });
const window = await createMainWindow(shell, {
  rendererDir: join(import.meta.dirname, '..', 'dist', 'renderer'),
  dynamicRoutes: [],
  isDev: false,
  show: Boolean(process.env.DISPLAY),
  onBridgeCall: (message) => {
    const { name, payload } = message as { name: string; payload: unknown };
    return router.dispatch(name, payload);
  },
});
window.onClosed(() => database.close());
