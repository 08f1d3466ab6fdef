/*
 * Carries a backup of the former program into the database and reports what became of its rows.
 * importSnapshot first settles the target companies, then builds the run that the importers share
 * and calls them one after another, each over the rows of its table. Later importers rely on what
 * earlier ones left in the run or the database, such as the ids of the banks. An importer's
 * refusal undoes its row and is counted in the Tally, while an unexpected error ends the whole
 * import.
 */
import { ZodError } from 'zod';
import type {
  LegacyCompanyTarget,
  LegacyImportCounts,
  LegacyImportOptions,
  LegacyImportReport,
} from '#shared/contracts/yedek/aktarim.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { normalizeForSearch, toTurkishUpper } from '#shared/text/folding.ts';
import type { LegacySnapshot } from '#workers/backup/legacy.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { savepointIcinde } from '../../db/history/savepoint.ts';
import { companies } from '../../db/schema/index.ts';
import { findCompanyByCode, getCompany } from '../../db/stores/sirket/companies.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import { assertCodeAvailable } from '../../sirket/companies/card-rules.ts';
import { assertCompanyNotClosed } from '../../sirket/companies/closed-company.ts';
import { legacyApprovals } from './approvals.ts';
import { legacyBankEntries } from './bank-entries.ts';
import { legacyBanks } from './banks.ts';
import { legacyCustomers } from './customers.ts';
import { legacyBalances, legacyTasks } from './finance-entries.ts';
import type { LegacyImporter, LegacyOutcome, LegacyRow, LegacyRun } from './importer.ts';
import { legacyTransfers } from './intercompany.ts';
import { monthClosings } from './month-closings.ts';
import { legacyProcesses } from './processes.ts';
import { legacyProducts } from './products.ts';
import { historyHead, legacyHistory } from './record-history.ts';
import { legacyTrials } from './trials.ts';
import { legacyUser, legacyUsers, type NewAccounts } from './users.ts';

/** In the order in which records build on each other; closed months come last. */
const IMPORTERS: readonly LegacyImporter[] = [
  legacyBanks,
  ...legacyProducts,
  legacyHistory,
  legacyApprovals,
  legacyProcesses,
  ...legacyBankEntries,
  legacyBalances,
  legacyTransfers,
  legacyTasks,
  ...legacyTrials,
  legacyCustomers,
  monthClosings,
];

/**
 * These two errors are not thrown: they are handed to the Tally, which counts a failure and takes
 * their message.
 */
const NOT_SUPPORTED = new ZvError('DOGRULAMA', 'Bu kayıt türü aktarılamıyor.');
const DOCUMENT_LEFT = new ZvError(
  'DOGRULAMA',
  'Belgeler aktarılamıyor; gerekenleri Müşteri Dosyası ekranından yükleyin.',
);

/**
 * An importer without a kind takes all rows of its table.
 */
const takes = ({ kind }: LegacyImporter, row: LegacyRow) => kind === undefined || row.kind === kind;

type Result = Pick<LegacyImportReport, 'totals' | 'tables' | 'lines' | 'mappings'>;

/** Counts what became of the rows, kind by kind. */
class Tally {
  readonly tables: LegacyImportReport['tables'] = [];
  readonly lines: LegacyImportReport['lines'] = [];
  readonly mappings: LegacyImportReport['mappings'] = [];

  /**
   * Counts one row under its label. The labels keep the order in which they first came up, and a
   * refusal also adds its message to the lines.
   */
  add(label: string, outcome: LegacyOutcome | ZvError): void {
    let table = this.tables.find((known) => known.label === label);
    if (!table) {
      table = { label, read: 0, created: 0, updated: 0, existing: 0, failed: 0 };
      this.tables.push(table);
    }
    table.read++;
    // The outcomes are named like the counters, so 'created' raises table.created. A new outcome
    // needs a counter of the same name.
    table[outcome instanceof ZvError ? 'failed' : outcome]++;
    if (outcome instanceof ZvError) this.tell(label, outcome.message);
  }

  /** What several rows have in common is said once. */
  tell(label: string, message: string): void {
    // Two rows refused under one label with the same message give one line with rows at 2.
    const line = this.lines.find((known) => known.label === label && known.message === message);
    if (line) line.rows++;
    else this.lines.push({ label, message, rows: 1 });
  }

  result(): Result {
    const sum = (field: keyof LegacyImportCounts) =>
      this.tables.reduce((total, table) => total + table[field], 0);
    const totals = {
      read: sum('read'),
      created: sum('created'),
      updated: sum('updated'),
      existing: sum('existing'),
      failed: sum('failed'),
    };
    return { totals, tables: this.tables, lines: this.lines, mappings: this.mappings };
  }
}

/** Takes over what the snapshot holds, within the open transaction. A row that fails leaves nothing behind. */
export function importSnapshot(
  { tables, documents = {} }: Pick<LegacySnapshot, 'tables' | 'documents'>,
  {
    companies: targets,
    banks,
    conflict,
  }: Pick<LegacyImportOptions, 'companies' | 'conflict'> & Partial<LegacyImportOptions>,
  repo: RepoContext,
  reason: string,
  newAccounts?: NewAccounts,
): Result {
  const tally = new Tally();
  // Read before anything is saved, so that a record can go on from its last version wherever its
  // history stands in the backup.
  const versions = lastVersions(tables.history ?? []);
  const companyIds = new Map<string, string>();
  const newCodes = new Set<string>();
  // This runs outside the savepoint of a row: a closed company or a code already in use ends the
  // import here instead of counting as a failed row.
  for (const [name, target] of Object.entries(targets))
    if (target.mode !== 'atla') {
      const company = companyFor(target, newCodes, repo, reason, tally);
      companyIds.set(name, company.id);
      tally.mappings.push({ label: 'Şirket', from: name, to: company.name });
    }
  // Shared with staysIn below, which puts its message under the importer at work; the loop
  // therefore sets it before any row is read.
  let label = '';
  // Importers take functions out of this object and pass them on, as in filter(run.isMapped), so
  // none of them may rely on `this`.
  const run: LegacyRun = {
    repo,
    reason,
    updates: conflict === 'guncelle',
    bankIds: new Map(),
    chosenBanks: banks ?? {},
    logins: loginsOf(tables.users ?? []),
    // A record without history gives 0, and one saved with that begins at version 1.
    lastVersionOf: (legacyId) => versions.get(legacyId) ?? 0,
    maps: (kind, from, to) => void tally.mappings.push({ label: kind, from, to }),
    staysIn(companyId) {
      const name = getCompany(repo.db, companyId)?.name ?? '';
      tally.tell(
        label,
        `Daha önce "${name}" şirketine aktarılmıştı ve orada duruyor. Seçtiğiniz şirkete geçmesi için kayıtları güncelleyerek yeniden aktarın.`,
      );
    },
    isMapped: (name) => companyIds.has(name),
    companyIdOf(name) {
      const id = companyIds.get(name);
      if (id) return id;
      throw new ZvError('DOGRULAMA', `"${name}" şirketi eşleştirilmediği için aktarılmadı.`);
    },
  };
  // Accounts first: the records name their users.
  const importers = [...(newAccounts ? [legacyUsers(newAccounts)] : []), ...IMPORTERS];
  // Goes importer by importer rather than row by row, so the order of the rows in the backup
  // doesn't matter between kinds.
  for (const importer of importers) {
    label = importer.label;
    for (const row of tables[importer.table] ?? [])
      if (takes(importer, row))
        tally.add(
          label,
          outcomeOf(() => importer.importRow(row, run), repo),
        );
  }
  // Without new accounts the users only tell who did what.
  const { users: _, ...others } = tables;
  // Rows that no importer takes are counted as failed, so that the report doesn't pass over them.
  for (const [table, rows] of Object.entries(others))
    for (const row of rows)
      if (!IMPORTERS.some((importer) => importer.table === table && takes(importer, row)))
        tally.add('Diğer kayıtlar', NOT_SUPPORTED);
  for (const _ of Object.keys(documents)) tally.add('Belge', DOCUMENT_LEFT);
  return tally.result();
}

/**
 * Rows that can't be read as users are left out; userIdOf then tries the id itself as a sign-in
 * name.
 */
const loginsOf = (rows: readonly LegacyRow[]): Map<string, string> =>
  new Map(
    rows.flatMap((row) => {
      const user = legacyUser.safeParse(row).data;
      return user ? [[user.id, user.username]] : [];
    }),
  );

/**
 * Finds the highest version for each record. The rows may come in any order: versions 1, 3 and 2
 * give 3.
 */
function lastVersions(rows: readonly LegacyRow[]): Map<string, number> {
  const last = new Map<string, number>();
  for (const row of rows) {
    const known = historyHead.safeParse(row).data;
    if (known) last.set(known.record_id, Math.max(known.version, last.get(known.record_id) ?? 0));
  }
  return last;
}

/**
 * Gives the company that a target stands for: an existing one by its id, or a new one, which is
 * opened unless an earlier import did so.
 */
function companyFor(
  target: Exclude<LegacyCompanyTarget, { mode: 'atla' }>,
  newCodes: Set<string>,
  repo: RepoContext,
  reason: string,
  tally: Tally,
): { id: string; name: string } {
  if (target.mode === 'mevcut') return requireOpenCompany(repo, target.companyId);
  const code = toTurkishUpper(target.code);
  // Has to come before the search by code. Otherwise the second of two targets with the same code
  // and name would find the company just opened for the first, and both would run together
  // unnoticed.
  if (newCodes.has(code))
    throw fieldError(
      'code',
      `Açılacak iki şirkete aynı kod (${code}) yazıldı. Her birine ayrı bir kod yazın.`,
    );
  newCodes.add(code);
  // An earlier import of the same backup opened it.
  const known = findCompanyByCode(repo.db, code);
  // A code already in use is accepted just for a company of the same name; with another name the
  // check below refuses it, so records never slip into a stranger's company.
  const isSame = known && normalizeForSearch(known.name) === normalizeForSearch(target.name);
  if (!isSame) assertCodeAvailable(repo, code);
  // Counts among the rows read, so the totals can hold more than the backup's own rows. Companies
  // chosen by id aren't counted.
  tally.add('Şirket', known ? 'existing' : 'created');
  return known
    ? requireOpenCompany(repo, known.id)
    : saveWithHistory(companies, { code, name: target.name }, repo, reason);
}

/** Nobody could enter the records there by hand either. */
function requireOpenCompany(repo: RepoContext, companyId: string) {
  assertCompanyNotClosed(repo.db, companyId);
  return requireActiveCompany(repo, companyId);
}

/**
 * Runs one row in a savepoint and turns its refusal into a value for the Tally. A ZvError keeps
 * its own message, while the details of a ZodError give way to a general one.
 */
function outcomeOf(importRow: () => LegacyOutcome, { db }: RepoContext): LegacyOutcome | ZvError {
  const result = savepointIcinde(db, 'eski_kayit', importRow);
  if (result.ok) return result.value;
  if (result.error instanceof ZvError) return result.error;
  if (result.error instanceof ZodError)
    return new ZvError('DOGRULAMA', 'Kaydın içeriği beklenen biçimde değil.');
  // Anything else doesn't speak about the row's content, so it isn't counted but stops the import.
  throw result.error;
}
