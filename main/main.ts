import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { appDataDir } from '#shell/folders.ts';
import { openMainWindow } from '#shell/shell.ts';
import { registerCompanyService } from './companies/service.ts';
import { openDatabase } from './db/connection.ts';
import { initialStepSql } from './db/schema/initial-step.ts';
import { registerPeriodService } from './periods/service.ts';
import { Router } from './router/router.ts';
import { SessionManager } from './security/session-manager.ts';
import { serveRenderer } from './window/scheme.ts';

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

const { page } = await openMainWindow({
  browser: '/usr/bin/chromium',
  url: 'zv://app/index.html',
  title: 'Zevra',
  size: { width: 1500, height: 950 },
  minSize: { width: 1100, height: 700 },
  backgroundColor: '#F5F7FA',
  show: Boolean(process.env.DISPLAY),
  developerTools: false,
  policy: {
    answer: serveRenderer(join(import.meta.dirname, '..', 'dist', 'renderer')),
    allowNavigation: () => false,
    onNewWindow: () => {},
  },
  onBridgeCall: (message) => {
    const { name, payload } = message as { name: string; payload: unknown };
    return router.dispatch(name, payload);
  },
});
if (process.env.ZV_ISKELET) {
  await page.type('input', 'Ada Ticaret A.Ş.');
  await page.click('button');
  await page.waitForSelector('li');
  console.log(await page.$eval('body', (body) => body.textContent));
  await page.browser().close();
}
