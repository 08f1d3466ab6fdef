/*
 * Reads stored analysis runs for the compliance screens. `requireUyumRun` lets a screen open a
 * finished run, `toUyumRun` gathers what the screen shows of it, and `listUyumRuns` does so for a
 * company's finished runs. Parameter states come from the references saved with each test result,
 * so they tell what held at the run and not what the parameters say today.
 */
import type { UyumRun, UyumScreen } from '#shared/contracts/uyum/run.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { CAPITAL_PARAM_CODES, COMPLIANCE_PARAM_CODES } from '#shared/parametre/codes.ts';
import type { ParameterRef } from '#shared/parametre/versions.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import { type Access, periodOfStoredRun, requireRun } from '../../analiz/context/records.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import { type AnalysisRunRow, listAnalysisRuns } from '../../db/stores/analiz/analysis-runs.ts';
import { currencyDoubtOf } from '../../db/stores/belge/journal-opening.ts';
import { kurumlarDeclarationOf } from '../../db/stores/beyanname/declarations.ts';
import { type ComplianceResultRow, listComplianceResults } from '../../db/stores/uyum/run-results.ts';

/**
 * The type asks for an entry per screen, so a new `UyumScreen` doesn't compile until its codes are
 * named here.
 */
const UYUM_SCREEN_PARAMETER_CODES: Readonly<Record<UyumScreen, readonly string[]>> = {
  'uyum-testleri': COMPLIANCE_PARAM_CODES,
  'vergi-riski': ['ORTULU_SERMAYE_KATI', 'FGK_KKEG_ORANI', 'TTK376_YARI_ESIK', 'TTK376_UCTEIKI_ESIK'],
  beyanname: CAPITAL_PARAM_CODES,
};

/**
 * Throws for an unfinished run, whereas `listUyumRuns` leaves it out.
 */
export function requireUyumRun(ctx: Access, runId: string): AnalysisRunRow {
  const run = requireRun(ctx, runId);
  if (run.status !== 'tamamlandi')
    throw new ZvError('DOGRULAMA', 'Bu analiz çalıştırması tamamlanmadığı için sonuçları gösterilemez.');
  return run;
}

/** Rows of an imported backup may lack any field. */
export const storedRefsOf = ({ parameterRefsJson }: ComplianceResultRow): ParameterRef[] =>
  (parseWireJson<Partial<ParameterRef>[]>(parameterRefsJson) ?? []).flatMap(({ code, ...ref }) =>
    typeof code === 'string'
      ? { code, value: null, status: 'YOK', basis: null, validFrom: null, ...ref }
      : [],
  );

/** A code that one test found unverified stays so, whatever the others say. */
export function parameterStatusesAtRun(db: Db, run: AnalysisRunRow): Map<string, ParameterRef['status']> {
  const statuses = new Map<string, ParameterRef['status']>();
  for (const { code, status } of listComplianceResults(db, run.id).flatMap(storedRefsOf))
    if (statuses.get(code) !== 'DOGRULANMALI') statuses.set(code, status);
  return statuses;
}

export function scopedUnverifiedCount(db: Db, run: AnalysisRunRow, screen: UyumScreen): number | null {
  const statuses = parameterStatusesAtRun(db, run);
  // Null means that the run has no stored references, which is not the same as zero unverified
  // ones. A code counts once, however many tests used it: two tests with the same unverified code
  // give 1.
  return statuses.size
    ? UYUM_SCREEN_PARAMETER_CODES[screen].filter((code) => statuses.get(code) === 'DOGRULANMALI').length
    : null;
}

/** Stands before the notes on limits that the law names in lira. */
export function currencyNotes(db: Db, { companyId, trialBalanceId }: AnalysisRunRow): string[] {
  const doubt = currencyDoubtOf(db, { companyId, id: trialBalanceId });
  return doubt ? [doubt] : [];
}

export function toUyumRun(db: Db, run: AnalysisRunRow, screen?: UyumScreen): UyumRun {
  const {
    id,
    companyId,
    periodId,
    periodLabel,
    runNo,
    startedAt,
    finishedAt,
    warningsAccepted,
    trialBalanceId,
  } = run;
  // The end date comes from the period and not from the run's row, and the year is needed to find
  // the declaration below.
  const { endDate, year } = periodOfStoredRun(db, run);
  const { parameters } = resultOf(run);
  // With a screen the count covers that screen's codes, and a null from it stays null; the run's
  // own total is used just when no screen is given. For `hasDeclaration` the store of declarations
  // is asked only if the trial balance has no header data.
  return {
    id,
    companyId,
    periodId,
    periodLabel,
    runNo,
    startedAt,
    finishedAt,
    warningsAccepted,
    trialBalanceId,
    periodEndDate: endDate,
    parameterSource: parameters?.source ?? null,
    parameterUnverified: screen ? scopedUnverifiedCount(db, run, screen) : (parameters?.unverified ?? null),
    hasDeclaration: Boolean(
      findById({ db }, trialBalances, trialBalanceId)?.headerMetaJson ??
        kurumlarDeclarationOf(db, companyId, periodId, year)?.detailJson,
    ),
  };
}

/**
 * Finished runs are picked before `toUyumRun`, which reads the database for each of them.
 */
export const listUyumRuns = (db: Db, companyId: string, screen?: UyumScreen): UyumRun[] =>
  listAnalysisRuns(db, { companyIds: [companyId] })
    .filter(({ run }) => run.status === 'tamamlandi')
    .map(({ run }) => toUyumRun(db, run, screen));
