/*
 * Registers the steps by which a backup of the former program is imported: choosing the file,
 * opening it, previewing, applying and listing past reports. The steps share a picked file held
 * under a token; opening it adds the snapshot, without which preview and apply refuse to work.
 * Both go through runImport, but the preview takes its writes back, while apply stores a report
 * and writes the audit entries.
 */
import { basename } from 'node:path';
import { z } from 'zod';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  aktarimAc,
  aktarimOnizle,
  aktarimRaporlar,
  aktarimSec,
  aktarimUygula,
  type LegacyImportReport,
  type StoredLegacyReport,
} from '#shared/contracts/yedek/aktarim.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { LegacySnapshot } from '#workers/backup/legacy.ts';
import type { Db } from '../../db/connection.ts';
import { savepointIcinde } from '../../db/history/savepoint.ts';
import { newId } from '../../db/ids.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { getUserByUsername } from '../../db/stores/users/users.ts';
import type { BackupLogRow } from '../../db/stores/yedek/backup-log.ts';
import { UserChoices } from '../../files/user-choices.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { hashPassword } from '../../security/passwords.ts';
import { effectiveModules } from '../../security/session-user.ts';
import { normalizeUsername } from '../../security/sign-in.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { modulesBeyond } from '../../users/rights.ts';
import { assertAllCompanies } from '../all-companies.ts';
import { runBackupTask } from '../worker-client.ts';
import { bankNamed, legacyBank } from './banks.ts';
import { importSnapshot } from './import.ts';
import type { LegacyRow } from './importer.ts';
import { jsonText } from './json-text.ts';
import { legacyImportReportDefinition } from './report-document.ts';
import { storedReports, storeReport } from './reports.ts';
import { legacyUser, NEW_ROLE, type NewAccounts } from './users.ts';

const companyNames = jsonText.pipe(z.array(z.string()));

/**
 * Lives between calls under its token. Opening the file again replaces the snapshot that preview
 * and apply work with.
 */
interface PickedBackup {
  path: string;
  /** Once it is opened. */
  snapshot?: LegacySnapshot;
}

export function registerAktarimService(router: Router, deps: ServiceDeps): void {
  offerReports(legacyImportReportDefinition());
  const { backups, clock } = deps.yonetim;
  const files = new UserChoices<PickedBackup>(() => router.sessionIdentity(), clock);

  router.handle(
    aktarimSec,
    (_input, _ctx, path: string | null) =>
      path
        ? { status: 'ok' as const, fileToken: files.add({ path }), fileName: basename(path) }
        : { status: 'iptal' as const },
    {
      // The dialog is shown in prepare, and the handler receives its result as the third argument.
      // No path means that no file was chosen, which is answered as 'iptal'.
      prepare: () =>
        deps.pickFile({
          title: 'Eski programın yedeğini seçin',
          filters: [{ name: 'Orvane yedeği', extensions: ['json'] }],
        }),
    },
  );

  // The work is done in prepare, which can wait for the worker; the handler merely passes the
  // answer on.
  router.handle(aktarimAc, (_input, _ctx, answer: ResultOf<typeof aktarimAc>) => answer, {
    async prepare({ fileToken, password }, ctx): Promise<ResultOf<typeof aktarimAc>> {
      assertAllCompanies(ctx);
      const file = files.get(fileToken);
      try {
        const snapshot = await runBackupTask('eskiyiOku', { path: file.path, password });
        // No snapshot means that the file needs a password. The picked file stays as it was, so
        // the same token can be sent again together with one.
        if (!snapshot) return { status: 'parola_gerekli', message: 'Eski yedek şifreli; parolasını yazın.' };
        file.snapshot = snapshot;
        return { status: 'ok', summary: summaryOf(snapshot, ctx.db) };
      } catch (error) {
        // A ZvError, such as one from reading the file, becomes an answer with its message; other
        // errors are passed on.
        if (error instanceof ZvError) return { status: 'hata', message: error.message };
        throw error;
      }
    },
  });

  const openedFile = (fileToken: string) => {
    const { path, snapshot } = files.get(fileToken);
    if (!snapshot) throw new ZvError('DOGRULAMA', 'Önce eski yedeği açın.');
    return { fileName: basename(path), snapshot };
  };
  router.handle(aktarimOnizle, (input, ctx) => {
    assertAllCompanies(ctx);
    return preview(openedFile(input.fileToken), input, ctx);
  });
  router.handle(
    aktarimUygula,
    (input, ctx, ready: Ready) => apply(openedFile(input.fileToken), input, ctx, ready),
    {
      // Hashing and the safety copy have to be awaited, so both are finished before apply starts.
      // openedFile is called here for its error alone: a file that was not opened fails before a
      // copy is made.
      async prepare({ fileToken, options: { users } }, ctx): Promise<Ready> {
        assertAllCompanies(ctx);
        openedFile(fileToken);
        return {
          passwordHash: users.import ? await hashPassword(users.temporaryPassword) : '',
          safetyCopy: await backups.takeBackup({ kind: 'guvenlik', prefix: 'zevra-aktarim-oncesi' }),
        };
      },
    },
  );
  router.handle(aktarimRaporlar, (_input, { db, scope }) =>
    // One may have touched any company, and names those that it did.
    scope.all ? storedReports(db) : [],
  );
}

interface Ready {
  passwordHash: string;
  safetyCopy: BackupLogRow;
}

interface OpenedFile {
  fileName: string;
  snapshot: LegacySnapshot;
}

type Options = InputOf<typeof aktarimOnizle>['options'];

/**
 * The part that preview and apply have in common; id, mode and safetyCopy are added by each of
 * them. The accounts are handed on only if the options ask for users, so otherwise the import gets
 * none.
 */
function runImport(
  { fileName, snapshot }: OpenedFile,
  options: Options,
  { repo, now, user, requireUser }: HandlerContext,
  reason: string,
  passwordHash = '',
): Omit<LegacyImportReport, 'id' | 'mode' | 'safetyCopy'> {
  const accounts: NewAccounts = {
    passwordHash,
    closedModules: modulesBeyond(requireUser(), effectiveModules(NEW_ROLE, [])),
  };
  return {
    at: now,
    by: user?.displayName ?? null,
    fileName,
    sourceCreatedAt: snapshot.createdAt,
    conflict: options.conflict,
    ...importSnapshot(snapshot, options, repo, reason, options.users.import ? accounts : undefined),
  };
}

/** Imports for real and takes everything back: the figures are those of the import itself. */
function preview(
  file: OpenedFile,
  { options }: { options: Options },
  ctx: HandlerContext,
): LegacyImportReport {
  let report: LegacyImportReport | undefined;
  // The error thrown at the end is what makes the savepoint roll back, so it comes even when the
  // import succeeds. The report is assigned just before it: if it is set, the import ran through;
  // if not, runImport itself failed and its error is thrown below.
  const undone = savepointIcinde(ctx.db, 'aktarim_onizleme', () => {
    report = { ...runImport(file, options, ctx, 'Önizleme'), id: null, mode: 'onizleme', safetyCopy: null };
    throw new Error('Önizleme geri alınır.');
  });
  if (report) return report;
  throw undone.ok ? new Error('Önizleme tamamlanmadı.') : undone.error;
}

/**
 * Imports, stores the report and then writes the audit: one entry for the whole import and one for
 * each table in which something was created or updated. A table with nothing but existing or
 * failed rows gets no entry.
 */
function apply(
  file: OpenedFile,
  { options, reason }: InputOf<typeof aktarimUygula>,
  ctx: HandlerContext,
  { passwordHash, safetyCopy }: Ready,
) {
  // Of the safety copy the report keeps the file name, not the folder it lies in.
  const report: StoredLegacyReport = {
    ...runImport(file, options, ctx, reason, passwordHash),
    id: newId(),
    mode: 'uygulama',
    safetyCopy: safetyCopy.path && basename(safetyCopy.path),
  };
  storeReport(ctx.repo, report);
  const { id, fileName, totals, tables } = report;
  ctx.audit({ entityId: id, after: { fileName, totals, safetyCopy: report.safetyCopy }, reason });
  for (const { label, ...counts } of tables)
    if (counts.created || counts.updated)
      ctx.audit({ action: 'aktarim.tablo', entityId: id, after: { tablo: label, ...counts }, reason });
  return { report };
}

/** Tells the companies that the backup knows, with those of the program that bear the same name. */
function summaryOf({ createdAt, tables }: LegacySnapshot, db: Db) {
  const rows = Object.values(tables).flat();
  // A row counts once for each company it names. A customer of two companies adds 1 to both but 1
  // to totalRows, so the companies' figures can add up to more than the total; rows without a
  // company count in the total alone.
  const counts = new Map<string, number>();
  for (const name of rows.flatMap(companiesOf)) counts.set(name, (counts.get(name) ?? 0) + 1);
  // Companies that are not active are never suggested as a match.
  const known = listCompanies(db).filter(({ status }) => status === 'aktif');
  // Both names are normalised before they are compared; the first match wins, and null leaves the
  // choice open.
  const sameName = (name: string) =>
    known.find((company) => normalizeForSearch(company.name) === normalizeForSearch(name))?.id ?? null;
  // Rows that do not parse are skipped, here and for the logins below, so one faulty row does not
  // keep the summary from being shown.
  const banks = (tables.records ?? []).flatMap((row) =>
    row.kind === 'bank' ? (legacyBank.safeParse(row).data ?? []) : [],
  );
  const logins = (tables.users ?? []).flatMap((row) => legacyUser.safeParse(row).data?.username ?? []);
  // Logins are listed as the backup writes them and normalised just for the lookup.
  return {
    createdAt,
    totalRows: rows.length,
    banks: banks.map(({ id, title }) => ({
      id,
      name: title,
      suggestedBankId: bankNamed(db, title)?.id ?? null,
    })),
    newUsers: logins.filter((login) => !getUserByUsername(db, normalizeUsername(login))),
    companies: [...counts].map(([name, count]) => ({
      name,
      rows: count,
      suggestedCompanyId: sameName(name),
    })),
  };
}

/** A record belongs to one company, a customer to several: their names then stand in a JSON text. */
function companiesOf({ company, companies }: LegacyRow): string[] {
  // A text in company settles the matter: if it is empty, the row names no company, and companies
  // is not consulted. A companies text that does not parse as a list of names also gives none.
  if (typeof company === 'string') return company ? [company] : [];
  return typeof companies === 'string' ? (companyNames.safeParse(companies).data ?? []) : [];
}
