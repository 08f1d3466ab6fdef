/*
 * Turns a loaded run into the views that the advanced analysis sends out: ratios with their DuPont
 * breakdown and working capital, debt service with cash quality, and the comparison with sector
 * figures. The calculations come from the shared builders; the code here picks their inputs from
 * the run's context and extended ratios and converts the figures for the wire. Nothing is stored,
 * and only the sector view reads beyond the loaded run.
 */
import type { RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';
import type {
  AdvancedRatiosView,
  DebtAndCashView,
  DecompositionDto,
  SectorEntriesView,
} from '#shared/contracts/oran/analiz-gelismis.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { decimalText } from '#shared/money/decimal.ts';
import { buildCashQuality, ratioFigureOf } from '#shared/oran/advanced/cash-quality.ts';
import type { DupontDecomposition } from '#shared/oran/advanced/dupont.ts';
import { buildDupontAnalysis } from '#shared/oran/advanced/dupont-analysis.ts';
import { compareWithSector } from '#shared/oran/advanced/sector-entries.ts';
import { buildWorkingCapital } from '#shared/oran/advanced/working-capital.ts';
import type { RatioResult, RatioTerm } from '#shared/oran/evaluation/result.ts';
import { DUVENKA_FORMULA_MAP, findRatioDefinition } from '#shared/oran/library/library.ts';
import { sectorYearOf } from '#shared/oran/sektor/selection.ts';
import { RATING_DISCLAIMER } from '#shared/text/disclaimers.ts';
import { figuresToDto, toFigureDto, toSourceRefDto } from '#shared/wire/figure-dto.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { termFigure } from '../views/ratio-cards.ts';
import { type ExtendedRun, ebitdaFigure } from './debt-service.ts';
import { listStoredSectorEntries } from './sector-entries.ts';

/**
 * The card has the same shape as that of a core ratio, so fields that an extended ratio has no
 * value for are filled in plainly: the thresholds are the general ones, with no NACE code and no
 * comment.
 */
export function extendedCard(ratio: RatioResult): RatioCard {
  const { code, def, status, band } = ratio;
  const { name, group, formulaText, unit, direction, meaning, verificationStatus } = def;
  // The term's sources are converted here because termFigure takes them, like the value, in wire
  // form.
  const term = ({ label, value, sources }: RatioTerm) => ({
    label,
    value: termFigure(code, label, decimalText(value), sources.map(toSourceRefDto)),
  });
  // Optional parts become null, except the two annualized fields, which are left out altogether
  // unless the ratio was annualized. With them, value holds the ratio's figure and periodValue
  // that of the period itself.
  return {
    code,
    name,
    group,
    formulaText,
    unit,
    direction,
    meaning,
    status,
    verificationStatus,
    value: toFigureDto(ratio.figure),
    band: band?.band ?? null,
    bandLabel: band?.label ?? null,
    bands: [...def.bands],
    thresholdSource: 'genel',
    thresholdSourceText: `${def.thresholdSource} (doğrulanmalı). Dayanak: ${def.basis}`,
    naceCode: null,
    numerator: term(ratio.numerator),
    denominator: term(ratio.denominator),
    prevValue: decimalText(ratio.prevValue),
    change: decimalText(ratio.change),
    missing: ratio.missing ?? null,
    comment: null,
    ...(ratio.annualized && { annualized: true, periodValue: decimalText(ratio.periodValue ?? null) }),
  };
}

/**
 * A factor's figure is renamed to value, the name the contract uses, before figuresToDto goes over
 * the whole decomposition.
 */
const decompositionDto = ({ factors, ...rest }: DupontDecomposition): DecompositionDto =>
  figuresToDto({ ...rest, factors: factors.map(({ figure: value, ...factor }) => ({ ...factor, value })) });

/**
 * A null code and a code that the library lacks both end as null, so a row of the map without a
 * counterpart still gets a name field.
 */
const nameOf = (code: string | null) => (code && findRatioDefinition(code)?.name) ?? null;

export function advancedRatiosView({ context, extended }: ExtendedRun): AdvancedRatiosView {
  const { summary, current, previous, previousLabel } = context;
  // The four decompositions are taken out by name since their factors need decompositionDto.
  // Whatever else the analysis returns stays in bridges and reaches the view through figuresToDto,
  // so a new figure there is sent without a change here.
  const { current3, current5, previous3, previous5, ...bridges } = buildDupontAnalysis(
    current,
    previous,
    context,
  );
  return {
    run: summary,
    ratios: extended.map(extendedCard),
    dupont: {
      previousLabel,
      current3: decompositionDto(current3),
      current5: decompositionDto(current5),
      previous3: previous3 && decompositionDto(previous3),
      previous5: previous5 && decompositionDto(previous5),
      ...figuresToDto(bridges),
    },
    workingCapital: { previousLabel, ...figuresToDto(buildWorkingCapital(context)) },
    duvenkaMap: DUVENKA_FORMULA_MAP.map((row) => ({
      ...row,
      zvName: nameOf(row.zv),
      extName: nameOf(row.ext),
    })),
    disclaimer: RATING_DISCLAIMER,
  };
}

function debtServiceView({ context, schedule, extended }: ExtendedRun): DebtAndCashView['debtService'] {
  const dscr = extended.find(({ code }) => code === 'DSCR');
  // The view can't do without this card, so a missing DSCR is an internal error. The other ratios
  // are looked up by ratioFigureOf, which is given a text for the case that one can't be had.
  if (!dscr) throw new ZvError('IC_HATA', 'DSCR tanımı bulunamadı.');
  // Interest cover is one of the run's core ratios and is sought in context.ratios; the other two
  // are sought among the extended ones. The window's months are a plain number and stay outside
  // the conversion.
  return {
    ...figuresToDto({
      ...schedule,
      ebitda: ebitdaFigure(context),
      interestCoverage: ratioFigureOf(
        context.ratios,
        'FAIZ_KARSILAMA',
        'Faiz karşılama oranı bu çalıştırmada yok.',
      ),
      netDebtToEbitda: ratioFigureOf(
        extended,
        'NET_FIN_BORC_FAVOK',
        'Net finansal borç / FAVÖK hesaplanamadı.',
      ),
      financeToSales: ratioFigureOf(extended, 'FIN_GIDER_SATIS', 'Finansman gideri / satış hesaplanamadı.'),
    }),
    windowMonths: context.summary.interimMonths,
    dscr: extendedCard(dscr),
  };
}

export function debtAndCashView(loaded: ExtendedRun): DebtAndCashView {
  const { context, extended } = loaded;
  // The cash-to-profit ratio that the run already holds is passed on as it is, or as null when the
  // run lacks it.
  const existingCashToProfit = context.ratios.find(({ code }) => code === 'NAKIT_KALITESI')?.figure ?? null;
  return {
    debtService: debtServiceView(loaded),
    cashQuality: figuresToDto(buildCashQuality({ ...context, extended, existingCashToProfit })),
  };
}

/** The run's ratios beside the sector figures that its company has entered. */
export const sectorEntryRows = (
  ctx: HandlerContext,
  { context: { summary, ratios }, extended }: ExtendedRun,
) =>
  compareWithSector(
    listStoredSectorEntries(ctx, summary.companyId),
    [...ratios, ...extended],
    sectorYearOf(summary.periodEndDate),
  );

/**
 * The NACE code is read from the company's record when the view is built, while the ratios are
 * those of the run.
 */
export const sectorView = (ctx: HandlerContext, loaded: ExtendedRun): SectorEntriesView => ({
  run: loaded.context.summary,
  rows: figuresToDto(sectorEntryRows(ctx, loaded)),
  naceCode: requireCompany(ctx.db, loaded.context.run.companyId).naceCode,
  disclaimer: RATING_DISCLAIMER,
});
