import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import type { Role } from '#shared/access/roles.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { OperationInput, OperationName, OperationOutput } from '#shared/contracts/registry.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { type DatabaseHandle, openDatabase } from '../db/connection.ts';
import { initializeDatabase } from '../db/initialize.ts';
import { getUser } from '../db/stores/users/users.ts';
import type { Emit } from '../router/context.ts';
import { computeDataPaths } from '../runtime/data-paths.ts';
import type { PlatformAdapters } from '../runtime/platform/platform.ts';
import type { KeyProtector } from '../security/key-protector.ts';
import { buildSessionUser } from '../security/session-user.ts';
import type { ResetRestart } from '../start/closing.ts';
import { createCore } from '../start/core.ts';
// Read with the test file: a core loads them when it is made, which would take the first test's time.
import '../services.ts';
import { closeAfterFile } from './after-file.ts';
import { testShell } from './test-shell.ts';
import { addUser, type TestUserFields } from './test-users.ts';

/** The program's clock in every test until the test sets another time: a Thursday noon. */
export const TEST_TIME = '2026-01-15T09:00:00.000Z';

export interface TestUser {
  user: SessionUser;
  /** Calls as this user; a refusal is raised as the `ZvError` that the window would get. */
  call<Name extends OperationName>(name: Name, input: OperationInput<Name>): Promise<OperationOutput<Name>>;
}

interface LogLine {
  level: 'info' | 'warn' | 'error';
  message: string;
  detail?: unknown;
}

let template: Uint8Array | undefined;

/** A database in memory with the whole schema and its default rows: built once for each test file, then copied. */
export function testDatabase(): DatabaseHandle {
  let database: DatabaseHandle;
  if (template) {
    database = openDatabase();
    database.sqlite.deserialize(template);
  } else {
    database = initializeDatabase(':memory:', { clock: () => new Date(TEST_TIME) }).handle;
    template = inSmallPages(database);
  }
  closeAfterFile(() => database.close());
  return database;
}

/** Each of a thousand tables and indexes takes a page, however empty, and a file's tests have hundreds of databases open. */
function inSmallPages({ sqlite }: DatabaseHandle): Uint8Array {
  const file = join(testFolder(), 'bos.db');
  // Only a file on the disk changes the size of its pages.
  sqlite.prepare('VACUUM INTO ?').run(file);
  const copy = new DatabaseSync(file);
  copy.exec('PRAGMA page_size = 1024; VACUUM');
  const bytes = copy.serialize();
  copy.close();
  return bytes;
}

function databaseOnDisk(file: string): DatabaseHandle {
  mkdirSync(dirname(file), { recursive: true });
  return initializeDatabase(file, { clock: () => new Date(TEST_TIME) }).handle;
}

/** Seals nothing, so that another process can open it. */
export const openKeyProtector: KeyProtector = {
  available: () => true,
  protect: (secret) => secret,
  unprotect: (blob) => blob,
};

let root: string | undefined;

/** An empty folder that vanishes when the tests of this file are over. */
export function testFolder(): string {
  if (!root) {
    const created = mkdtempSync(join(tmpdir(), 'zevra-test-'));
    process.on('exit', () => rmSync(created, { recursive: true, force: true }));
    root = created;
  }
  return mkdtempSync(join(root, '-'));
}

/** The real router, services and schema over a database in memory, on a desktop that the test scripts. */
export async function testCore(
  options: {
    now?: string;
    emit?: Emit;
    platform?: Partial<PlatformAdapters>;
    /** The data lies in a file, as in the program. */
    onDisk?: boolean;
    /** Changed data is analysed and estimated by itself, as in the program. */
    turetme?: boolean;
    /** The ledger and the tax calendar hold what a fresh installation seeds. */
    seeded?: boolean;
  } = {},
) {
  let now = new Date(options.now ?? TEST_TIME);
  /** A jump of the clock must not lock the session under a test. */
  let signedInAt: Date | undefined;
  const folder = testFolder();
  const paths = computeDataPaths(folder);
  const shell = testShell(folder);
  const events: { event: string; payload: Record<string, unknown> }[] = [];
  const log: LogLine[] = [];
  /** The factory resets for which the program would have started again. */
  const resets: ResetRestart[] = [];
  const line = (level: LogLine['level']) => (message: string, detail?: unknown) =>
    void log.push({ level, message, detail });
  const core = createCore({
    database: options.onDisk ? databaseOnDisk(paths.dbPath) : testDatabase(),
    paths,
    shell,
    logger: { dir: paths.logDir, info: line('info'), warn: line('warn'), error: line('error') },
    clock: () => now,
    emit(event, payload) {
      events.push({ event, payload });
      options.emit?.(event, payload);
    },
    platform: options.platform,
    appVersion: '1.0.0',
    seedReferenceData: options.seeded ?? false,
    turetme: options.turetme ?? false,
    fabrikaSifirla: {
      paths,
      appDataDir: folder,
      korunanYollar: [],
      yenidenBaslat: (reset) => void resets.push(reset),
    },
  });

  closeAfterFile(() => core.close(0));
  await core.loadServices();

  async function callAs<Name extends OperationName>(
    userId: string | null,
    name: Name,
    input: OperationInput<Name>,
  ): Promise<OperationOutput<Name>> {
    if (!userId) core.sessions.end('cikis');
    else if (core.sessions.current()?.id !== userId || signedInAt !== now) openSession(userId);
    return request(name, input);
  }

  function openSession(userId: string): SessionUser {
    const { db } = core.database;
    const stored = getUser(db, userId);
    if (!stored) throw new Error(`Böyle bir kullanıcı yok: ${userId}`);
    const user = buildSessionUser(db, stored, null);
    core.sessions.start(user);
    signedInAt = now;
    return user;
  }

  async function request<Name extends OperationName>(
    name: Name,
    input: OperationInput<Name>,
  ): Promise<OperationOutput<Name>> {
    const result = await core.router.dispatch(name, input);
    if (!result.ok) throw ZvError.fromShape(result.error);
    return result.data as OperationOutput<Name>;
  }

  return {
    ...core,
    shell,
    paths,
    /** What went out to the window, oldest first. */
    events,
    log,
    resets,
    setNow(time: string) {
      now = new Date(time);
    },
    /** Calls with the session as it stands. */
    request,
    /** Calls without a session. */
    call: <Name extends OperationName>(name: Name, input: OperationInput<Name>) => callAs(null, name, input),
    /** A stored user with the role's usual rights and every module; `fields` say what a test needs otherwise. */
    async signedIn(role: Role, fields: TestUserFields = {}): Promise<TestUser> {
      const { id = role } = fields;
      if (!getUser(core.database.db, id)) addUser(core, id, { ...fields, id, role });
      return { user: openSession(id), call: (name, input) => callAs(id, name, input) };
    },
  };
}

export type TestCore = Awaited<ReturnType<typeof testCore>>;
