/*
 * Works out the thin capital section of a run: the debts to related persons, the equity they are
 * compared with and the excess. Three early exits come first, for a company outside the rule, a
 * missing coefficient and a run without lines, and each returns the same full shape through
 * emptyThinCap. Only then are the declaration, the partners' ledger, earlier balances and opening
 * lines gathered and handed to ortuluSermayeDegerlendir. Its result is turned into labels and
 * figures for the wire at the end. The caller supplies the coefficient and lines, so these stay
 * those of the run.
 */
import { COMPLETE_THE_DATA } from '#engine/uyum/tests/test.ts';
import { declaredThinCap, ortuluSermayeDegerlendir } from '#engine/uyum/thin-cap.ts';
import { buildBalanceSheet } from '#shared/analiz/tablolar/balance/build.ts';
import { sectionTotal } from '#shared/analiz/tablolar/balance/read.ts';
import { lacksBalanceSheet, UNKNOWN_BALANCE } from '#shared/analiz/tablolar/lines/income-alone.ts';
import type { ThinCapView, ViewReference } from '#shared/contracts/uyum/tests.ts';
import type { Steps } from '#shared/data/steps.ts';
import { missing } from '#shared/money/figure.ts';
import { parameterDecimal } from '#shared/parametre/versions.ts';
import { outsideCapitalRule } from '#shared/sirket/companies/capital-rules.ts';
import {
  RELATED_PARTY_EXPENSE_EFFECT_LABELS,
  THIN_CAP_EQUITY_BASIS_LABELS,
  THIN_CAP_RELATION_LABELS,
} from '#shared/uyum/compliance/thin-cap.ts';
import { figuresToCappedDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { beyannameMetaOf } from '../../analiz/context/declaration.ts';
import { periodOfStoredRun } from '../../analiz/context/records.ts';
import { foundedWithin, openingLinesOfRun } from '../../analiz/context/related-lines.ts';
import { resultOf } from '../../analiz/runs/result.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { trialBalances } from '../../db/schema/index.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { companyTypeOfPeriod } from '../../db/stores/sirket/fiscal-years.ts';
import { earlierBalances } from '../../db/stores/vergi/earlier-balances.ts';
import { partnerYear } from '../../db/stores/vergi/year-ledger.ts';
import { relatedMarks } from '../related-parties/list.ts';
import { money, NO_LINES, type RunBalances } from './balance-sections.ts';

/**
 * Fills all amounts with one missing figure that carries the reason, so the screen can read the
 * same fields as in a calculated view. The number of marks is still passed in, because it is known
 * even when nothing can be calculated.
 */
export function emptyThinCap(reason: string, markCount: number): ThinCapView {
  const none = toFigureDto(missing(reason, [], [], 'para'));
  return {
    available: false,
    reason,
    markCount,
    components: [],
    detail: [],
    resultText: reason,
    equity: none,
    periodEndEquity: none,
    limit: none,
    partnerDebt: none,
    markedDebt: none,
    relatedDebt: none,
    excess: none,
    status: 'HESAPLANAMADI',
    outcome: 'HESAPLANAMADI',
    outcomeLabel: 'Hesaplanamadı',
    equityBasis: null,
    equityBasisLabel: '—',
    expenseEffect: 'bilinmiyor',
    expenseEffectLabel: RELATED_PARTY_EXPENSE_EFFECT_LABELS.bilinmiyor,
    action: COMPLETE_THE_DATA,
  };
}

/** With today's marks, but with the coefficient that the run used. */
export function* buildThinCapView(
  db: Db,
  run: AnalysisRunRow,
  reference: ViewReference | null,
  { lines, openingLines }: RunBalances,
): Steps<ThinCapView> {
  const period = periodOfStoredRun(db, run);
  // These are the marks as they stand now, including those derived from account names, so the
  // section can differ from the stored test if marks have changed since the run.
  const marks = relatedMarks(db, period);
  const outside = outsideCapitalRule('ORTULU_SERMAYE', companyTypeOfPeriod(db, period));
  // Checked before the coefficient and the lines, so that a company outside the rule is not told
  // to complete data it does not need. The overrides after the spread replace the 'HESAPLANAMADI'
  // defaults; put before it, they would be lost.
  if (outside)
    return {
      ...emptyThinCap(outside, marks.length),
      status: 'UYGUN',
      outcome: 'KAPSAM_DISI',
      outcomeLabel: 'Kapsam dışı',
      action: 'İşlem gerekmiyor.',
    };
  // A reference with status 'YOK' counts as no coefficient, as does one with an empty value. No
  // default ratio is assumed.
  const coefficient =
    reference?.value && reference.status !== 'YOK' ? parameterDecimal({ value: reference.value }) : null;
  if (!coefficient)
    return emptyThinCap(
      'Örtülü sermaye ayrıntısı hesaplanamadı: ORTULU_SERMAYE_KATI parametresi tanımlı değil. Parametreler ekranından kaydedin.',
      marks.length,
    );
  if (!lines.length) return emptyThinCap(NO_LINES, marks.length);

  // The trial balance may no longer be found or may have no header; null is then passed on, and
  // the optional access below copes with a missing declaration.
  const header = beyannameMetaOf(
    db,
    run.companyId,
    run.periodId,
    findById({ db }, trialBalances, run.trialBalanceId)?.headerMetaJson ?? null,
  );
  const declared = declaredThinCap(header?.meta.ortuluSermaye);
  // Components, detail lines and the period-end equity are taken out to be reshaped below, and
  // amounts is dropped so that the rest spread does not send it. The opening lines given by the
  // caller win; failing those, the run's own are looked up only when the declaration states no
  // equity. The period-end equity comes from the run's snapshot if it has one, and otherwise from
  // the balance sheet built from the lines.
  const {
    components,
    periodEndEquity,
    detailLines,
    amounts: _,
    ...result
  } = ortuluSermayeDegerlendir({
    coefficient,
    lines,
    marks,
    partnerYear: yield* partnerYear(db, period, marks),
    earlierBalances: earlierBalances(db, period, marks),
    declared,
    foundedOn: foundedWithin(db, period),
    // A return's own column for the year before is better than an estimate.
    openingLines:
      openingLines ?? (declared?.equity ? null : openingLinesOfRun(db, run, resultOf(run))?.lines),
    periodEndEquity: resultOf(run).snapshot?.ozkaynak ?? sectionTotal(buildBalanceSheet(lines), 'OZKAYNAK'),
  });
  // The rest spread comes first, so the fields written out here take precedence over same-named
  // ones in the result. Lines without a balance sheet give UNKNOWN_BALANCE for the period-end
  // equity, since a sum over them would look like a real amount.
  return figuresToCappedDto({
    ...result,
    available: true,
    reason: null,
    detail: detailLines,
    markCount: marks.length,
    periodEndEquity: lacksBalanceSheet(lines) ? UNKNOWN_BALANCE : money(periodEndEquity),
    equityBasisLabel: THIN_CAP_EQUITY_BASIS_LABELS[result.equityBasis],
    expenseEffectLabel: RELATED_PARTY_EXPENSE_EFFECT_LABELS[result.expenseEffect],
    components: components.map(({ code, label, relation, balance, counted, expenseEffect }) => ({
      code,
      label,
      balance: money(balance),
      counted: money(counted),
      relationLabel: THIN_CAP_RELATION_LABELS[relation],
      expenseEffectLabel: RELATED_PARTY_EXPENSE_EFFECT_LABELS[expenseEffect],
    })),
  });
}
