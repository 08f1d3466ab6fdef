// The records behind some TÜBİTAK files, each table read once for all of them.
import type { PriorProject, TierRule } from '#shared/tesvik/dosya/tier.ts';
import { isContracted } from '#shared/tesvik/tubitak/codes.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listDestekPrograms } from '../../db/stores/tesvik/destek/catalogue.ts';
import { listDestekExpenses } from '../../db/stores/tesvik/destek/entries.ts';
import { listDestekProjects } from '../../db/stores/tesvik/destek/projects.ts';
import {
  listTkdBudgetLines,
  listTkdClaimLines,
  listTkdClaims,
  listTkdFiles,
  listTkdPayments,
  listTkdPeriods,
  type TkdFileRow,
} from '../../db/stores/tesvik/tubitak/records.ts';
import { tierRuleOf } from '../destek/kartlar/readers.ts';
import { type DoneDates, type FileProgram, programContext } from '../dosya/program-context.ts';
import { differingRecord } from '../dosya/support-record.ts';
import { invoiceCopies, usesOfExpenses } from '../uses.ts';

/**
 * Groups the rows once and then answers by file id. A file without rows gets an empty list, so
 * callers need no check.
 */
const ofFile = <Row extends { fileId: string }>(rows: readonly Row[]) => {
  const groups = Map.groupBy(rows, ({ fileId }) => fileId);
  return (fileId: string): readonly Row[] => groups.get(fileId) ?? [];
};

/** By the contract's day, then by the file that was there first. */
const isLater = (other: TkdFileRow, file: TkdFileRow): boolean => {
  // If either date is missing the order is unknown and the other project is not called later, so
  // priorProjectsOf keeps it in the count.
  if (!file.contractDate || !other.contractDate) return false;
  if (other.contractDate !== file.contractDate) return other.contractDate > file.contractDate;
  // For contracts of the same day the creation time decides, and after that the id. Of two
  // different files with dates exactly one is thus the later, and they never both count as prior
  // to each other or both drop out.
  return other.createdAt === file.createdAt ? other.id > file.id : other.createdAt > file.createdAt;
};

/**
 * Keyed by the kind of deadline, each with the day on which the file met it, or nothing while it
 * has not.
 */
export const tkdDoneDates = (file: TkdFileRow): DoneDates => ({
  on_kayit: file.preRegisteredOn,
  kurulus_on_onayi: file.entityPreApprovalOn,
  basvuru: file.submittedOn,
  imzali_belge: file.signedDocsOn,
});

export function loadTkdRecords(db: Db, files: readonly TkdFileRow[], today: string) {
  const companyIds = [...new Set(files.map(({ companyId }) => companyId))];
  const own = { companyIds, fileIds: files.map(({ id }) => id) };
  // Wider than the files asked for: the tier depends on the company's other active files, even
  // when a single file is loaded.
  const active = listTkdFiles(db, { companyIds, statuses: ['aktif'] });
  const projects = new Map(
    listDestekProjects(db, {
      companyIds,
      projectIds: [...files, ...active].map(({ projectId }) => projectId),
    }).map((project) => [project.id, project]),
  );
  const programCodes = new Map(listDestekPrograms(db).map(({ id, code }) => [id, code]));
  const companies = new Map(
    listCompanies(db, { companyIds, includeArchived: true }).map(({ id, name }) => [id, name]),
  );
  const claims = listTkdClaims(db, own);
  const lines = listTkdClaimLines(db, { companyIds, claimIds: claims.map(({ id }) => id) });
  const linesOf = Map.groupBy(lines, ({ claimId }) => claimId);
  // The way goes from files to claims, to their lines, to the expenses these name. Lines without
  // an expense drop out, and an expense used on several lines is read once.
  const expenseIds = [...new Set(lines.flatMap(({ expenseId }) => expenseId ?? []))];
  const expenses = listDestekExpenses(db, { ids: expenseIds });
  const copiesOf = invoiceCopies(db, 'harcama', companyIds, {
    days: expenses.map(({ expenseDate }) => expenseDate),
  });

  /** Many files are of one programme. */
  const programs = new Map<string, FileProgram & { tierRule: TierRule | null }>();
  const programOf = (file: TkdFileRow) => {
    const { programId, versionId, callId } = file;
    const done = tkdDoneDates(file);
    // The done dates belong in the key because the deadlines in the context depend on them. Two
    // files of one programme share an entry only if these dates agree too; without them one file
    // would show the deadlines of another.
    const key = JSON.stringify([programId, versionId, callId, done]);
    const known = programs.get(key);
    if (known) return known;
    const read = programContext(db, file, done, today);
    const program = { ...read, tierRule: tierRuleOf(db, read.version) };
    programs.set(key, program);
    return program;
  };

  /** The company's other projects, without those that were contracted after the file. */
  const priorProjectsOf = (file: TkdFileRow): PriorProject[] =>
    active
      .filter((other) => other.companyId === file.companyId && other.id !== file.id && !isLater(other, file))
      .map((other) => {
        // The project may be missing from what was read; the label then falls back to the file's
        // id, so that the prior project still counts.
        const project = projects.get(other.projectId);
        return {
          id: other.id,
          label: project ? `${project.code} · ${project.title}` : other.id,
          programCode: (other.programId && programCodes.get(other.programId)) || null,
          contractDate: other.contractDate,
          role: other.applicantRole,
          contracted: isContracted(other),
        };
      });

  // Most members are lookups over rows already in memory. programOf reads on its first call for a
  // key, and differenceOf goes to the database whenever it is called, so the latter is the one to
  // watch inside a loop.
  return {
    companyName: ({ companyId }: TkdFileRow) => companies.get(companyId) ?? 'Şirket',
    projectOf: ({ projectId }: TkdFileRow) => projects.get(projectId),
    programOf,
    priorProjectsOf,
    budget: ofFile(listTkdBudgetLines(db, own)),
    periods: ofFile(listTkdPeriods(db, own)),
    claims: ofFile(claims),
    linesOf: (claimId: string) => linesOf.get(claimId) ?? [],
    payments: ofFile(listTkdPayments(db, own)),
    differenceOf: ({ supportId }: TkdFileRow, wanted: Parameters<typeof differingRecord>[2]) =>
      differingRecord(db, supportId, wanted),
    expenses: new Map(expenses.map((expense) => [expense.id, expense])),
    usesOf: usesOfExpenses(db, expenseIds),
    copiesOf,
  };
}
export type TkdRecords = ReturnType<typeof loadTkdRecords>;
