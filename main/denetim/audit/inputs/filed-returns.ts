// What the recorded income tax and VAT returns tell, with a PDF or without one.
import type { AuditPeriod, FiledReturns } from '#engine/denetim/audit/input.ts';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { monthsOfPeriod } from '#shared/sirket/periods/period-label.ts';
import { declarationsOfYear } from '../../../beyanname/records/coverage.ts';
import type { Db } from '../../../db/connection.ts';
import {
  currentDeclaration,
  type DeclarationRow,
  kurumlarDeclarationOf,
} from '../../../db/stores/beyanname/declarations.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import { aylar } from './system-values.ts';

/**
 * A kind that isn't listed here gives undefined, which keeps its corrections out of the lowered
 * returns.
 */
const CORRECTED_TAXES: Partial<Record<DeclarationKind, FiledReturns['lowered'][number]>> = {
  kurumlar: 'kurumlar',
  gecici: 'gecici',
  kdv1: 'kdv',
  kdv2: 'kdv',
};

/** Prepaid tax may leave nothing to pay of either return, so of an income tax the base and the computed tax count. */
function isLowered(before: DeclarationRow, after: DeclarationRow): boolean {
  const [was, is] = [before, after].map((row) => {
    const { matrahMinor, hesaplananMinor, odenecekMinor, devredenMinor } = storedTotals(row);
    // A return that only carries VAT on has nothing to pay: going from 500 payable to a carry of
    // 200 reads as 500 to 0, which is lower. With neither figure the amount stays unknown.
    const toPay = odenecekMinor ?? (devredenMinor ? 0 : undefined);
    return CORRECTED_TAXES[row.kind] === 'kdv'
      ? { toPay }
      : { toPay, base: matrahMinor, computed: hesaplananMinor };
  });
  // A figure missing on either side proves nothing, so it never counts as lowered.
  const lower = (a: number | undefined, b: number | undefined) => a !== undefined && b !== undefined && b < a;
  return lower(was?.base, is?.base) || lower(was?.computed, is?.computed) || lower(was?.toPay, is?.toPay);
}

const refOf = ({ id, periodLabel }: DeclarationRow, name: string) =>
  src('kayit', id, `${name} (${periodLabel})`, { table: 'declarations' });

/**
 * Collects the result and the tax bases from the annual return and the provisional ones, along
 * with the taxes that a correction lowered. The refs name the returns that were used.
 */
export function filedReturns(
  db: Db,
  companyId: string,
  periodId: string | null,
  period: AuditPeriod,
): { filed: FiledReturns; annualRefs: SourceRef[]; otherRefs: SourceRef[] } {
  const years = companyYears(db, companyId);
  const annual = periodId ? kurumlarDeclarationOf(db, companyId, periodId, period.year) : undefined;
  // An annual return in any other status is treated as absent, so no figure is taken from it.
  const own = annual?.status === 'verildi' ? annual : undefined;
  // This is the last quarter of the whole fiscal year, even when the audited period ends earlier.
  const lastQuarter = years.taxQuartersOf(years.fiscalYearOf(period)).at(-1)?.label;
  const provisional =
    lastQuarter && currentDeclaration(db, companyId, 'gecici', lastQuarter, { includeDraft: false });

  // Provisional tax counts from the year's first day, as the books of a part of the year do.
  const quarter = years
    .taxQuartersOf(years.fiscalYearOf(period))
    .find((one) => one.endDate === period.endDate);
  // Needed only for a part of the year that starts with it and ends with a quarter. For a calendar
  // year, January to June takes the second quarter's return, while January to May finds none.
  const ofPart =
    period.partLabel !== null && period.opensYear && quarter
      ? currentDeclaration(db, companyId, 'gecici', quarter.label, { includeDraft: false })
      : undefined;

  const returns = declarationsOfYear(db, { companyId, ...period }, ['verildi', 'duzeltme']);
  const months = aylar(period);
  // In an audit of January to May, a correction for April to June is left out, since June isn't
  // among the months.
  const isOfPeriod = ({ periodLabel }: DeclarationRow) =>
    period.partLabel === null || monthsOfPeriod(periodLabel).every((month) => months.includes(month));
  const lowered = returns.filter((row) => {
    // Each correction is compared with the return it directly replaces: for 100, then 80, then 90,
    // only the step to 80 counts. If the replaced return isn't in the list, the correction is
    // skipped.
    const before = returns.find(({ id }) => id === row.replacesId);
    return before && CORRECTED_TAXES[row.kind] && isOfPeriod(row) && isLowered(before, row);
  });

  // The type allows '' because lastQuarter may be an empty label. A missing figure becomes null,
  // while a stated 0 stays 0.
  const amountOf = (row: DeclarationRow | undefined | '', key: 'ticariKarMinor' | 'matrahMinor') => {
    const minor = row ? storedTotals(row)[key] : undefined;
    return minor === undefined ? null : fromMinor(minor);
  };
  // The annual return comes first for the result, and the part's return stands in only without it;
  // annualRefs follows the same choice.
  return {
    filed: {
      ticariSonuc: amountOf(own ?? ofPart, 'ticariKarMinor'),
      donemMatrahi: amountOf(ofPart, 'matrahMinor'),
      matrah: amountOf(own, 'matrahMinor'),
      geciciMatrah: amountOf(provisional, 'matrahMinor'),
      lowered: lowered.flatMap(({ kind }) => CORRECTED_TAXES[kind] ?? []),
    },
    annualRefs: [
      ...(own ? [refOf(own, 'Kurumlar vergisi beyannamesi')] : []),
      ...(!own && ofPart ? [refOf(ofPart, 'Geçici vergi beyannamesi')] : []),
    ],
    otherRefs: [
      ...(provisional ? [refOf(provisional, 'Geçici vergi beyannamesi')] : []),
      ...lowered.map((row) => refOf(row, 'Düzeltme beyannamesi')),
    ],
  };
}
