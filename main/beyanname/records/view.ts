/*
 * Turns stored declaration rows into the `Declaration` objects that the window gets, with labels,
 * period text, totals, lines, the origin of an estimate and a text on why the figures may no
 * longer hold. `declarationViewer` reads lines, tables and tax calculations once for the given
 * rows and returns a function that maps one row from those maps. That function must get only rows
 * the viewer was built with: another row would come out with no lines, no tables and no
 * calculation. The stored JSON is read leniently, so a malformed member is dropped or becomes null
 * instead of failing the whole record.
 */
import { z } from 'zod';
import { DECLARATION_KIND_LABELS, isDeclarationKind } from '#shared/beyanname/kinds.ts';
import { DECLARATION_SOURCE_LABELS, DECLARATION_STATUS_LABELS } from '#shared/beyanname/records/statuses.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import type { Declaration } from '#shared/contracts/beyanname/beyanname.ts';
import { FIGURE_STATUSES, type FigureStatus } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { formatPeriod } from '#shared/sirket/periods/periods.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { correctedBooks } from '../../analiz/runs/corrected-books.ts';
import { declarationsWithTables } from '../../db/stores/analiz/trial-balances.ts';
import { linesOfDeclarations } from '../../db/stores/beyanname/declaration-lines.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { periodsOfFiscalYear } from '../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';
import { listTaxCalculations } from '../../db/stores/vergi/tax-calculations.ts';
import type { HandlerContext } from '../../router/context.ts';
import { madeBeforeRefund } from '../../vergi/girdiler/saved.ts';
import { savedResult } from '../../vergi/hesap/settled.ts';
import { yearLeftBehind } from './annual-return.ts';
import { profitLeftBehind } from './booked-profit.ts';
import { contradictionOf, correctedSince } from './carried-vat.ts';
import { isAnnualIncomeTax } from './filed-income.ts';
import { earlierQuarterCorrected, earlierQuarterForgotten } from './provisional-tax.ts';
import { quarterOff } from './quarter-base.ts';
import { quarterContradiction, quarterSetOff } from './set-off.ts';

/**
 * Null, a number or a list reads as an object without members, so callers can destructure the
 * result unchecked.
 */
const members = z.record(z.string(), z.unknown()).catch({});
/**
 * An absent member is undefined, which a nullable string refuses; the catch turns that, like a
 * wrong type, into null.
 */
const text = z.string().nullable().catch(null);

/** The members of a stored object that are what they should be. */
const valuesThatAre = <Value>(schema: z.ZodType<Value>, stored: unknown): Record<string, Value> =>
  Object.fromEntries(
    Object.entries(members.parse(stored)).flatMap(([key, value]) => {
      // Each member is tried alone: of `{ a: 'x', b: 5 }` read as strings, `a` stays and only `b`
      // is lost.
      const read = schema.safeParse(value);
      return read.success ? [[key, read.data]] : [];
    }),
  );

const objectOf = (json: string | null) => members.parse(parseJson(json ?? ''));

/**
 * Doesn't look at the row's source, unlike `turetmeBilgisi`. A status outside `FIGURE_STATUSES` is
 * left out, so its field looks as if none was stored.
 */
export const turetilmisAlanDurumlari = ({ detailJson }: DeclarationRow): Record<string, FigureStatus> =>
  valuesThatAre(z.enum(FIGURE_STATUSES), objectOf(detailJson).alanDurumlari);

/**
 * Null for a row that wasn't derived; `outdatedOf` relies on that to tell estimates from other
 * records.
 */
export function turetmeBilgisi(row: DeclarationRow): Declaration['turetme'] {
  if (row.source !== 'turetilmis') return null;
  const from = objectOf(row.derivedFromJson);
  const { kapsam, notlar, alanNotlari } = objectOf(row.detailJson);
  return {
    trialBalanceId: text.parse(from.trialBalanceId),
    ledgerBatchId: text.parse(from.ledgerBatchId),
    version: typeof from.version === 'number' ? from.version : null,
    kapsam: text.parse(kapsam),
    notlar: Array.isArray(notlar) ? notlar.filter((note) => typeof note === 'string') : [],
    alanNotlari: valuesThatAre(z.string(), alanNotlari),
    alanDurumlari: turetilmisAlanDurumlari(row),
  };
}

type Reader = Pick<HandlerContext, 'db' | 'nowDate'>;

/** Reads what the records of one company need beside themselves, once for all of them. */
export function declarationViewer(ctx: Reader, companyId: string, rows: readonly DeclarationRow[]) {
  const { db } = ctx;
  const ids = rows.map(({ id }) => id);
  const companyName = getCompany(db, companyId)?.name ?? 'Bilinmeyen şirket';
  const lines = Map.groupBy(linesOfDeclarations(db, ids), ({ declarationId }) => declarationId);
  const withTables = declarationsWithTables(db, ids);
  // Filled on demand by `periodTextOf`, so several corporate returns of one year share a single
  // query.
  const yearsNamed = new Map<string, readonly FiscalPeriodRow[]>();
  function periodTextOf({ kind, periodLabel, periodId }: DeclarationRow): string {
    if (kind !== 'kurumlar') return periodLabel;
    const years = yearsNamed.get(periodLabel) ?? periodsOfFiscalYear(db, companyId, Number(periodLabel));
    yearsNamed.set(periodLabel, years);
    // The year alone is enough while it names one period. With two, the row's own period is
    // written out, or the first where `periodId` matches neither.
    const own = years.find(({ id }) => id === periodId) ?? years[0];
    return own && years.length > 1 ? formatPeriod(own) : periodLabel;
  }
  const calculations = new Map(
    listTaxCalculations(db, { companyId, ids: rows.flatMap((row) => row.taxCalculationId ?? []) }).map(
      (calculation) => [calculation.id, calculation],
    ),
  );
  // The order of the cases matters. An estimate is judged by its books whatever its kind or
  // status, then filed returns by their kind, and what is left by its tax calculation if it is a
  // draft.
  function outdatedOf(row: DeclarationRow): string | null {
    const estimate = turetmeBilgisi(row);
    if (estimate) return correctedBooks(db, estimate.trialBalanceId);
    if (row.kind === 'gecici' && row.status === 'verildi') {
      // This `text` is the message of `quarterOff` and hides the schema of the same name above.
      const { text, advice } = quarterOff(db, row) ?? {};
      // A fault of an earlier quarter goes before one of the quarter itself; at most one of these
      // four messages is added to the text and advice.
      const ofEarlier = earlierQuarterCorrected(db, row) ?? earlierQuarterForgotten(db, row);
      const ofOwn = quarterContradiction(db, row) ?? quarterSetOff(db, row);
      // Without any message the join is empty, and the result must be null, not an empty text.
      return [text, advice, ofEarlier ?? ofOwn].filter(Boolean).join(' ') || null;
    }
    if (row.kind === 'kurumlar' && row.status === 'verildi')
      return [profitLeftBehind(db, row), yearLeftBehind(db, row)].filter(Boolean).join(' ') || null;
    if (row.kind === 'diger' && row.status === 'verildi')
      return isAnnualIncomeTax(row) ? profitLeftBehind(db, row) : null;
    // What was filed keeps its figures, but not the carry-over of a month that was corrected since.
    if (row.kind === 'kdv1' && row.status === 'verildi')
      return contradictionOf(db, row) ?? correctedSince(db, row);
    const calculation = calculations.get(row.taxCalculationId ?? '');
    // Filed returns of kinds not handled above end here with null, even if they have a
    // calculation.
    if (!calculation || row.status !== 'taslak') return null;
    // A total that was never stored counts as zero carried over or refunded.
    const { devredenMinor = 0, iadeMinor = 0 } = storedTotals(row);
    const carried = { devreden: fromMinor(devredenMinor), iade: fromMinor(iadeMinor) };
    return savedResult(ctx, calculation)?.outdated ?? madeBeforeRefund(db, row, carried);
  }
  return (row: DeclarationRow): Declaration => {
    // Only the shown kind falls back to `diger`. `periodTextOf` and `outdatedOf` see the stored
    // one, so a filed row of an unknown kind isn't checked as `diger`.
    const kind = isDeclarationKind(row.kind) ? row.kind : 'diger';
    return {
      ...row,
      companyName,
      kind,
      kindLabel: DECLARATION_KIND_LABELS[kind],
      periodText: periodTextOf(row),
      sourceText: DECLARATION_SOURCE_LABELS[row.source] ?? row.source,
      statusText: DECLARATION_STATUS_LABELS[row.status] ?? row.status,
      totals: storedTotals(row),
      lines: lines.get(row.id) ?? [],
      hasTables: withTables.has(row.id),
      turetme: turetmeBilgisi(row),
      outdated: outdatedOf(row),
    };
  };
}

/**
 * Makes all the viewer's reads for a single row; for a list, build one `declarationViewer` and
 * reuse it.
 */
export const toDeclarationDto = (ctx: Reader, row: DeclarationRow): Declaration =>
  declarationViewer(ctx, row.companyId, [row])(row);
