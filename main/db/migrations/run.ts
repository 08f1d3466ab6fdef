import { createHash } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { hataKodu } from '#shared/errors/system-errors.ts';
import { initialStepSql, STATEMENT_BREAKPOINT } from '../schema/initial-step.ts';
import { nameSqliteError } from '../sqlite-error.ts';
import { catchUpStatements } from './unreleased.ts';

export interface MigrationStep {
  /** Steps are applied in the order of their names. */
  name: string;
  /** Statements that end with ";" and are parted by the breakpoint marker. */
  readonly sql: string;
  /** That of the statements, where it is known without them. */
  sha256?: string | undefined;
}

export interface AppliedMigration {
  name: string;
  sha256: string;
}

/** "bilinmeyen": a newer version of the program wrote the file. */
export type MigrationErrorKind = 'uygulanamadi' | 'bilinmeyen';

export class MigrationError extends Error {
  override readonly name = 'MigrationError';
  readonly kind: MigrationErrorKind;
  /** Only for the log. */
  readonly detail: string | null;
  readonly backupPath: string | null;
  /** That of the failure behind it, by which users are told of a full disk. */
  readonly code: string | undefined;

  constructor(
    message: string,
    kind: MigrationErrorKind = 'uygulanamadi',
    detail: string | null = null,
    backupPath: string | null = null,
    code?: string,
  ) {
    super(message);
    this.kind = kind;
    this.detail = detail;
    this.backupPath = backupPath;
    this.code = code;
  }
}

/** Every schema step of the program. The built one knows its checksum: an ordinary start doesn't write the schema. */
export const bundledMigrations: readonly MigrationStep[] = [
  {
    name: '0001-ilk-sema',
    get sql() {
      return initialStepSql();
    },
    sha256: process.env.ZEVRA_SEMA_OZETI,
  },
];

export const migrationChecksum = ({ sql }: Pick<MigrationStep, 'sql'>) =>
  createHash('sha256').update(sql).digest('hex');

const checksumOf = (step: MigrationStep) => step.sha256 ?? migrationChecksum(step);

export function listAppliedMigrations(sqlite: DatabaseSync): AppliedMigration[] {
  if (!sqlite.prepare("SELECT 1 FROM sqlite_master WHERE name = 'schema_steps'").get()) return [];
  return sqlite
    .prepare('SELECT name, sha256 FROM schema_steps ORDER BY rowid')
    .all()
    .map(({ name, sha256 }) => ({ name: String(name), sha256: String(sha256) }));
}

export const currentSchemaVersion = (sqlite: DatabaseSync): string | null =>
  listAppliedMigrations(sqlite).at(-1)?.name ?? null;

/**
 * Applies what the file lacks, all of it or nothing, so that the copy taken before is what an older version opens.
 * Gives the names of the applied steps. Until it has ended the connection is in its transaction.
 */
export function* migrationsInSteps(
  sqlite: DatabaseSync,
  steps: readonly MigrationStep[],
  clock: () => string,
  options: { beforeApply?: () => string } = {},
): Steps<string[]> {
  const applied = new Map(listAppliedMigrations(sqlite).map(({ name, sha256 }) => [name, sha256]));
  const unknown = [...applied.keys()].filter((name) => !steps.some((step) => step.name === name));
  if (unknown.length)
    throw new MigrationError(
      'Veri dosyasını programın daha yeni bir sürümü yazmış. Programın güncel sürümünü kurup yeniden açın.',
      'bilinmeyen',
      `Bilinmeyen şema adımları: ${unknown.join(', ')}`,
    );
  const pending = steps
    .filter((step) => applied.get(step.name) !== checksumOf(step))
    .toSorted((a, b) => (a.name < b.name ? -1 : 1));
  if (!pending.length) return [];
  // A new file holds nothing worth a copy.
  const backupPath = applied.size ? options.beforeApply?.() : undefined;
  try {
    sqlite.exec('BEGIN IMMEDIATE');
    sqlite.exec(
      'CREATE TABLE IF NOT EXISTS schema_steps (name TEXT PRIMARY KEY, sha256 TEXT NOT NULL, applied_at TEXT NOT NULL)',
    );
    for (const step of pending) yield* applyStep(sqlite, step, applied.has(step.name), clock());
    sqlite.exec('COMMIT');
  } catch (error) {
    if (sqlite.isTransaction) sqlite.exec('ROLLBACK');
    throw new MigrationError(
      'Veri dosyası programın bu sürümüne yükseltilemedi.',
      'uygulanamadi',
      String(error),
      backupPath,
      hataKodu(nameSqliteError(error)),
    );
  }
  return pending.map(({ name }) => name);
}

export const runMigrations = (...of: Parameters<typeof migrationsInSteps>): string[] =>
  atOnce(migrationsInSteps(...of));

/** About as many as are carried out within a frame. */
const STATEMENTS_AT_ONCE = 100;

function* applyStep(sqlite: DatabaseSync, step: MigrationStep, isRecorded: boolean, at: string): Steps<void> {
  const all = step.sql.split(STATEMENT_BREAKPOINT);
  const statements = isRecorded ? catchUpStatements(sqlite, all) : all;
  for (let from = 0; from < statements.length; from += STATEMENTS_AT_ONCE) {
    sqlite.exec(statements.slice(from, from + STATEMENTS_AT_ONCE).join('\n'));
    yield;
  }
  sqlite
    .prepare(
      `INSERT INTO schema_steps (name, sha256, applied_at) VALUES (?, ?, ?)
       ON CONFLICT (name) DO UPDATE SET sha256 = excluded.sha256, applied_at = excluded.applied_at`,
    )
    .run(step.name, checksumOf(step), at);
}
