import { type KaynakTestHooks, setKaynakTestHooks } from '#main/kaynak/runtime.ts';
import { type FakeServer, FakeSqlDriver } from '#main/testing/sql/fake-server.ts';
import { fakeTools } from '#main/testing/sql/fake-tools.ts';
import type { Scene } from './scene.ts';

const REAL: KaynakTestHooks = { driver: undefined, tools: undefined, ortam: undefined };

/**
 * Until the scenario ends, this server answers in place of every SQL Server, on a computer with the tools that reading
 * backups needs; `hooks` replace more of what is asked of the computer. The driver tells what it was asked.
 */
export function fakeAccountingServer(
  scene: Scene,
  server: FakeServer,
  hooks: Pick<KaynakTestHooks, 'ortam'> = {},
): FakeSqlDriver {
  const { router } = scene.stage.core;
  const driver = new FakeSqlDriver(server);
  setKaynakTestHooks(router, { tools: fakeTools(), ...hooks, driver });
  scene.atEnd(() => setKaynakTestHooks(router, REAL));
  return driver;
}
