// Formation processes as they are stored, each with its evaluation.
import type { KurulusAnswers } from '#shared/tesvik/kurulus/cross-checks.ts';
import { evaluateKurulus, type KurulusEvaluation } from '#shared/tesvik/kurulus/evaluate.ts';
import type { Db } from '../../db/connection.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import {
  type KurulusDevamRow,
  type KurulusProcessRow,
  type KurulusStepRow,
  listKurulusDevam,
  listKurulusProcesses,
  listKurulusSteps,
} from '../../db/stores/tesvik/kurulus.ts';
import { type CompanyScope, companyIdsEvenArchived } from '../../router/context.ts';

/** The stored answers; what can't be read counts as not answered. */
export function parseAnswers(text: string): KurulusAnswers {
  // Kept as unknown, so that nothing is used before the checks below have looked at its shape.
  let stored: unknown;
  try {
    stored = JSON.parse(text);
  } catch {
    return {};
  }
  // null and arrays are objects to typeof, so both need a test of their own. Without the array
  // test, ["title"] would come out as an answer under the key "0".
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {};
  // Entries that aren't texts are dropped one by one and the rest is kept:
  // {"title":"Nakil","pay":3} gives only the title.
  return Object.fromEntries(
    Object.entries(stored).filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  );
}

/**
 * The evaluation knows a step by `key`, the row by `stepKey`, hence the renaming; the other
 * columns go along unchanged.
 */
export const evaluateProcess = (
  { phase }: Pick<KurulusProcessRow, 'phase'>,
  steps: readonly KurulusStepRow[],
  devam: readonly KurulusDevamRow[],
): KurulusEvaluation =>
  evaluateKurulus({ phase, steps: steps.map(({ stepKey, ...step }) => ({ ...step, key: stepKey })), devam });

/**
 * The evaluation is worked out from these very rows when they are loaded, so after a save the
 * process has to be loaded again.
 */
export interface LoadedProcess {
  process: KurulusProcessRow;
  steps: readonly KurulusStepRow[];
  devam: readonly KurulusDevamRow[];
  evaluation: KurulusEvaluation;
}

/**
 * The defaults serve loadProcesses, where the lookup gives undefined for a process that has no
 * steps or no questions.
 */
const evaluated = (
  process: KurulusProcessRow,
  steps: readonly KurulusStepRow[] = [],
  devam: readonly KurulusDevamRow[] = [],
): LoadedProcess => ({ process, steps, devam, evaluation: evaluateProcess(process, steps, devam) });

export const loadProcess = (db: Db, process: KurulusProcessRow): LoadedProcess =>
  evaluated(process, listKurulusSteps(db, [process.id]), listKurulusDevam(db, [process.id]));

export interface ProcessOptions {
  /** None for every company, an empty list for no company. */
  companyIds?: readonly string[] | undefined;
  includeArchived?: boolean;
}

export function loadProcesses(db: Db, { companyIds, includeArchived }: ProcessOptions): LoadedProcess[] {
  // An empty status list means no filter on the status, whereas an empty list of companies means
  // no company at all.
  const processes = listKurulusProcesses(db, { companyIds, statuses: includeArchived ? [] : ['aktif'] });
  const ids = processes.map(({ id }) => id);
  // Steps and questions are read once for all processes and then grouped, which spares two queries
  // per process.
  const steps = Map.groupBy(listKurulusSteps(db, ids), ({ processId }) => processId);
  const devam = Map.groupBy(listKurulusDevam(db, ids), ({ processId }) => processId);
  return processes.map((process) => evaluated(process, steps.get(process.id), devam.get(process.id)));
}

/** The company that is asked for, or all that the caller sees and uses. */
export const companiesOf = (
  { db, scope }: { db: Db; scope: CompanyScope },
  companyId: string | null | undefined,
): string[] =>
  companyId
    ? [companyId]
    : listCompanies(db, { companyIds: companyIdsEvenArchived({ scope }) }).map(({ id }) => id);
