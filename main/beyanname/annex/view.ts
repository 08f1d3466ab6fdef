/*
 * Builds the view of a corporate tax return's annexes for one analysis run. It prefers the
 * analysis stored with the run, computes one from the run's trial balance when the return was
 * saved later, and otherwise explains in a reason what is lacking. The work is a generator, so a
 * caller can take it in steps or have it done in one go; both ways run the same code. The branches
 * are tried in order, and each later one relies on the earlier ones having failed. Nothing is
 * written here: an analysis computed now isn't stored with the run.
 */
import type { BeyannameAnalysis } from '#engine/beyanname/declaration/analysis.ts';
import { beyannameAnaliziKur } from '#engine/beyanname/declaration/from-statements.ts';
import type { BeyannameMeta } from '#shared/belge/taninma/beyanname/meta.ts';
import type { AnnexView } from '#shared/contracts/beyanname/annex.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import { corporateTaxExemption } from '#shared/sirket/companies/company-types.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { foundedWithin, openingMainAccounts, runLinesInSteps } from '../../analiz/context/related-lines.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { linesOfSums, mainAccountSumsInSteps } from '../../db/stores/analiz/trial-balance-sums.ts';
import { getDeclaration, kurumlarDeclarationOf } from '../../db/stores/beyanname/declarations.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { lawDayOfPeriod } from '../../db/stores/sirket/fiscal-years.ts';
import { earlierBalances } from '../../db/stores/vergi/earlier-balances.ts';
import { partnerYear } from '../../db/stores/vergi/year-ledger.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { toUyumRun } from '../../uyum/compliance/run.ts';
import { relatedMarks } from '../../uyum/related-parties/list.ts';

/**
 * The run's own data is left out because `beyannameInSteps` adds it to whatever analysis comes
 * back.
 */
type Analysis = Omit<AnnexView, 'run'>;

const NOT_BUILT =
  'Beyanname kaydı var ancak bu çalıştırmanın mizan satırlarıyla ek tablo analizi kurulamadı. Beyanname PDF’ini Veri > Belge yükle ile yeniden yükleyin veya analizi yeniden başlatın.';

const CORRECTED_SINCE =
  'Bu çalıştırmanın beyannamesi sonradan düzeltildi; buradaki tutarlar düzeltmeden öncekilerdir. Düzeltme beyannamesinin PDF’ini Veri > Belge yükle ile yükleyip analiz edin.';

/**
 * Brings its own leading space, so that a sentence without a label reads on without a gap or empty
 * brackets.
 */
const inParentheses = (label: string | null | undefined) => (label ? ` (${label})` : '');
const unavailable = (reason: string): Analysis => ({ available: false, reason, sections: [], warnings: [] });

/**
 * Translates the engine's field names into those of the contract. A row without a note gets null
 * rather than a missing field, and the extra warnings follow the engine's own.
 */
const viewOf = ({ bolumler, uyarilar }: BeyannameAnalysis, ...warnings: string[]): Analysis => ({
  available: true,
  reason: null,
  sections: bolumler.map(({ kod, baslik, durum, satirlar, yorum }) => ({
    code: kod,
    title: baslik,
    status: durum,
    comments: yorum,
    rows: satirlar.map(({ etiket, deger, not }) => ({ label: etiket, value: deger, note: not ?? null })),
  })),
  warnings: [...uyarilar, ...warnings],
});

/** The analysis that the run stored; of a return that came or was corrected later, one that is computed now. */
function* analysisOf(db: Db, run: AnalysisRunRow): Steps<Analysis> {
  const trialBalance = findById({ db }, trialBalances, run.trialBalanceId);
  const period = periodOfStoredRun(db, run);
  const { id: periodId, year } = period;
  const declaration = kurumlarDeclarationOf(db, run.companyId, periodId, year);
  const stored = resultOf(run).beyannameAnalysis;
  // The stored analysis holds in two cases: the trial balance carries the return's own data, or
  // the return hasn't been saved since the run started. A save at the very moment of the start
  // still counts as before it.
  if (stored && (trialBalance?.headerMetaJson || (declaration && declaration.updatedAt <= run.startedAt))) {
    // Looks at the return the trial balance was linked to, which needn't be the one found for the
    // period. A correction adds a warning but leaves the stored amounts as they were.
    const analysed = getDeclaration(db, trialBalance?.declarationId ?? '');
    return viewOf(stored, ...(analysed?.status === 'duzeltme' ? [CORRECTED_SINCE] : []));
  }

  // From here on the stored analysis is absent or out of date. A return with totals only yields no
  // detail, which leads past the computation to the reasons below.
  const meta = parseWireJson<BeyannameMeta>(declaration?.detailJson);
  // The sums are read only when there is a return to compare them with.
  const mainAccounts = meta ? linesOfSums(yield* mainAccountSumsInSteps(db, run.trialBalanceId)) : [];
  if (meta && mainAccounts.length) {
    // The same marks go into the debts, the partners' year and the earlier balances, so all three
    // agree on who is a related party.
    const marks = relatedMarks(db, period);
    const debts = {
      naceCode: getCompany(db, run.companyId)?.naceCode,
      marks,
      lines: yield* runLinesInSteps(db, run),
      openingLines: yield* openingMainAccounts(db, run),
      foundedOn: foundedWithin(db, period),
      partnerYear: yield* partnerYear(db, period, marks),
      earlierBalances: earlierBalances(db, period, marks),
    };
    // Mixes two points in time: the parameter set is today's, while the law day of the period
    // decides which of its rates apply. A fiscal year that began in 2024 and ends in 2025
    // therefore isn't judged by the day of the call.
    return viewOf(
      beyannameAnaliziKur(meta, mainAccounts, debts, legalParameterSet(db).set, lawDayOfPeriod(db, period)),
      `Beyanname${inParentheses(declaration?.sourceLabel)} bu çalıştırmadan sonra kaydedildi; ek tablo analizi analiz yeniden başlatılmadan, bu çalıştırmanın mizanı ve güncel yasal parametrelerle şimdi hesaplandı.`,
    );
  }

  // Must precede the next check. Return data exists here, but either the run has no main accounts
  // or no analysis was stored, so saying that only totals were saved would be wrong.
  if (meta || trialBalance?.headerMetaJson) return unavailable(NOT_BUILT);
  if (declaration)
    return unavailable(
      'Dönemin kurumlar vergisi kaydında yalnız toplamlar var; ek tablolar okunmadı. Beyanname PDF’ini Veri > Belge yükle ile, “Bilanço veya gelir tablosu” türünde yükleyin.',
    );
  // Reached only when no return is known at all. The company's type is taken as of the period's
  // last day, so that a sole trader is told why the screen doesn't apply instead of being asked
  // for a return.
  const company = getCompany(db, run.companyId);
  const exemption = company && corporateTaxExemption(taxedTypeOn(company, period.endDate));
  if (exemption)
    return unavailable(`Bu ekran kurumlar vergisi beyannamesinin ek tablolarını değerlendirir. ${exemption}`);
  return unavailable(
    `Bu çalıştırmanın mizanı bir beyanname eki içermiyor${inParentheses(trialBalance?.sourceLabel)} ve bu şirket-dönem için kayıtlı kurumlar vergisi beyannamesi yok. Beyanname PDF’ini Veri > Belge yükle ile yükleyin; bu ekran analizi yeniden başlatmanızı beklemeden güncellenir.`,
  );
}

export function* beyannameInSteps(db: Db, run: AnalysisRunRow): Steps<AnnexView> {
  return { run: toUyumRun(db, run, 'beyanname'), ...(yield* analysisOf(db, run)) };
}
/**
 * Runs the same steps to their end without a pause, for callers that need the view at once.
 */
export const buildBeyanname = (db: Db, run: AnalysisRunRow): AnnexView => atOnce(beyannameInSteps(db, run));
