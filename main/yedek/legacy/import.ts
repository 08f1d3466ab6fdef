import { ZodError } from 'zod';
import type {
  LegacyCompanyTarget,
  LegacyImportCounts,
  LegacyImportOptions,
  LegacyImportReport,
} from '#shared/contracts/yedek/aktarim.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { toTurkishUpper } from '#shared/text/folding.ts';
import type { LegacySnapshot } from '#workers/backup/legacy.ts';
import { type RepoContext, saveWithHistory } from '../../db/history/save.ts';
import { savepointIcinde } from '../../db/history/savepoint.ts';
import { companies } from '../../db/schema/index.ts';
import { findCompanyByCode } from '../../db/stores/sirket/companies.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { legacyBankEntries } from './bank-entries.ts';
import { legacyBanks } from './banks.ts';
import { legacyCustomers } from './customers.ts';
import { legacyBalances, legacyTasks } from './finance-entries.ts';
import type { LegacyImporter, LegacyOutcome, LegacyRow, LegacyRun } from './importer.ts';
import { monthClosings } from './month-closings.ts';
import { legacyProcesses } from './processes.ts';
import { legacyProducts } from './products.ts';
import { legacyTrials } from './trials.ts';

/** In the order in which records build on each other; closed months come last. */
const IMPORTERS: readonly LegacyImporter[] = [
  legacyBanks,
  ...legacyProducts,
  legacyProcesses,
  ...legacyBankEntries,
  legacyBalances,
  legacyTasks,
  ...legacyTrials,
  legacyCustomers,
  monthClosings,
];

const NOT_SUPPORTED = new ZvError('DOGRULAMA', 'Bu kayıt türü aktarılamıyor.');

const takes = ({ kind }: LegacyImporter, row: LegacyRow) => kind === undefined || row.kind === kind;

type Result = Pick<LegacyImportReport, 'totals' | 'tables' | 'lines'>;

/** Counts what became of the rows, kind by kind. */
class Tally {
  readonly tables: LegacyImportReport['tables'] = [];
  readonly lines: LegacyImportReport['lines'] = [];

  add(label: string, outcome: LegacyOutcome | ZvError): void {
    let table = this.tables.find((known) => known.label === label);
    if (!table) {
      table = { label, read: 0, created: 0, updated: 0, existing: 0, failed: 0 };
      this.tables.push(table);
    }
    table.read++;
    table[outcome instanceof ZvError ? 'failed' : outcome]++;
    if (!(outcome instanceof ZvError)) return;
    const line = this.lines.find((known) => known.label === label && known.message === outcome.message);
    if (line) line.rows++;
    else this.lines.push({ label, message: outcome.message, rows: 1 });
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
    return { totals, tables: this.tables, lines: this.lines };
  }
}

/** Takes over what the snapshot holds, within the open transaction. A row that fails leaves nothing behind. */
export function importSnapshot(
  { tables }: Pick<LegacySnapshot, 'tables'>,
  { companies: targets, conflict }: LegacyImportOptions,
  repo: RepoContext,
  reason: string,
): Result {
  const tally = new Tally();
  const companyIds = new Map<string, string>();
  for (const [name, target] of Object.entries(targets))
    if (target.mode !== 'atla') companyIds.set(name, companyFor(target, repo, reason, tally));
  const run: LegacyRun = {
    repo,
    reason,
    updates: conflict === 'guncelle',
    bankIds: new Map(),
    isMapped: (name) => companyIds.has(name),
    companyIdOf(name) {
      const id = companyIds.get(name);
      if (id) return id;
      throw new ZvError('DOGRULAMA', `"${name}" şirketi eşleştirilmediği için aktarılmadı.`);
    },
  };
  for (const importer of IMPORTERS)
    for (const row of tables[importer.table] ?? [])
      if (takes(importer, row))
        tally.add(
          importer.label,
          outcomeOf(() => importer.importRow(row, run), repo),
        );
  for (const [table, rows] of Object.entries(tables)) {
    const importers = IMPORTERS.filter((importer) => importer.table === table);
    for (const row of rows)
      if (!importers.some((importer) => takes(importer, row))) tally.add('Diğer kayıtlar', NOT_SUPPORTED);
  }
  return tally.result();
}

function companyFor(
  target: Exclude<LegacyCompanyTarget, { mode: 'atla' }>,
  repo: RepoContext,
  reason: string,
  tally: Tally,
): string {
  if (target.mode === 'mevcut') return requireCompany(repo.db, target.companyId).id;
  const code = toTurkishUpper(target.code);
  // An earlier import of the same backup opened it.
  const known = findCompanyByCode(repo.db, code);
  tally.add('Şirket', known ? 'existing' : 'created');
  return (known ?? saveWithHistory(companies, { code, name: target.name }, repo, reason)).id;
}

function outcomeOf(importRow: () => LegacyOutcome, { db }: RepoContext): LegacyOutcome | ZvError {
  const result = savepointIcinde(db, 'eski_kayit', importRow);
  if (result.ok) return result.value;
  if (result.error instanceof ZvError) return result.error;
  if (result.error instanceof ZodError)
    return new ZvError('DOGRULAMA', 'Kaydın içeriği beklenen biçimde değil.');
  throw result.error;
}
