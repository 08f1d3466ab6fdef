/*
 * Builds the VAT months of an audit from the filed returns and the user's typed answers, together
 * with the input fields that show where each figure came from. Returns are taken first, a typed
 * month fills what they leave open, and months without a return rest on the typed answer alone.
 * The VAT brought into each month is worked out separately, from the saved carry or the typed
 * month before it. Only at the end is the missing side of carried and payable VAT filled in.
 */
import type { AuditPeriod, VatMonth } from '#engine/denetim/audit/input.ts';
import type { AuditInputField } from '#shared/contracts/denetim/audit-risk.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { readPayload, type VatMonthRow } from '#shared/denetim/audit/answers.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { compareText } from '#shared/text/folding.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { denetimKdvAylari } from '../../../beyanname/records/coverage.ts';
import type { Db } from '../../../db/connection.ts';
import { guncelMizan } from '../../../db/stores/analiz/trial-balances.ts';
import { heldBooks } from '../../../db/stores/belge/journal-opening.ts';
import { carriedVatTakenOver } from '../../../db/stores/belge/taken-back.ts';
import type { AuditRiskAnswerRow } from '../../../db/stores/denetim/audit-risk-answers.ts';
import { oncekiKdvDevri } from '../../../vergi/girdiler/saved.ts';
import { alanKur, amountsDiffer } from './fields.ts';
import { aylar } from './system-values.ts';

/** A month of the audit year's own answer beats that of any other year's. */
function typedMonths(rows: readonly AuditRiskAnswerRow[], year: string): Map<string, VatMonthRow> {
  const own = (row: AuditRiskAnswerRow) => Number(row.periodLabel === year);
  // The last row of a month wins in the map below, so the order decides. Reversing lets the
  // earlier of two equal answers win, and the stable sort then moves the audit year's own answers
  // to the end.
  const months = rows
    .filter(({ kind }) => kind === 'kdv_beyan')
    .toReversed()
    .sort((a, b) => own(a) - own(b))
    .flatMap(({ payloadJson }) => readPayload('kdv_beyan', parseJson(payloadJson))?.months ?? []);
  return new Map(months.map((row) => [row.month, row]));
}

const COMPARED = [
  ['matrahMinor', 'matrah'],
  ['hesaplananMinor', 'hesaplanan KDV'],
  ['indirilecekMinor', 'indirilecek KDV'],
  ['odenecekMinor', 'ödenecek KDV'],
] as const;

function kdvFarki(filed: VatMonthRow, typed: VatMonthRow): string | null {
  // Only the first differing figure is reported, in the order of COMPARED. A figure missing on
  // either side is passed over.
  for (const [key, name] of COMPARED) {
    const [declared, manual] = [filed[key], typed[key]];
    if (declared !== null && manual !== null && amountsDiffer(declared, manual))
      return `${filed.month} KDV özetinde ${name}: elle girilen ${formatMoneyMinor(manual)}, beyannameden ${formatMoneyMinor(declared)}. Hesapta beyannameden alınan değer kullanıldı.`;
  }
  return null;
}

/** A month carries VAT on or leaves some to pay, never both: who states the one has answered the other. */
const withOtherSide = <Month extends Pick<VatMonthRow, 'devredenMinor' | 'odenecekMinor'>>(
  month: Month,
): Month => ({
  ...month,
  devredenMinor: month.devredenMinor ?? (month.odenecekMinor ? 0 : null),
  odenecekMinor: month.odenecekMinor ?? (month.devredenMinor ? 0 : null),
});

/** The filed returns; what one doesn't show is taken from the typed month. */
export function vatMonths(
  db: Db,
  { companyId, periodId }: { companyId: string; periodId: string | null },
  period: AuditPeriod,
  answers: readonly AuditRiskAnswerRow[],
) {
  const typed = typedMonths(answers, String(period.year));
  const inPeriod = aylar(period);
  const { aylar: returns, kdv2: withheld } = denetimKdvAylari(db, companyId);
  // One return may cover several months, and each of them counts as filed.
  const filed = new Set(returns.flatMap(({ covers }) => covers));
  const mizan = periodId ? guncelMizan(db, companyId, periodId) : undefined;
  const journalId = mizan && heldBooks(mizan)?.journalId;
  // Without a trial balance that leads to a journal there is nothing taken over to add.
  const takenOver = journalId ? carriedVatTakenOver(db, journalId) : [];
  const carriedBefore = (month: string) => {
    const known = oncekiKdvDevri(db, companyId, month, { asFiled: true });
    // A saved carry marked with a kusur isn't used, and the typed month before is asked instead.
    if (known && !known.kusur) return decimalToMinor(known.devreden);
    // The day before the first falls in the previous month: 2025-01 leads to 2024-12. This is why
    // typedMonths keeps the months of other years as well.
    const before = typed.get(monthOf(addDays(`${month}-01`, -1)));
    // A typed month that states only 500 payable thereby carries 0, which would otherwise read as
    // unknown.
    return before ? withOtherSide(before).devredenMinor : null;
  };
  const carriedInto = (covers: readonly string[], month: string) => {
    // For a return of several months the carry is the one before its first month.
    const before = carriedBefore(covers[0] ?? month);
    const came = takenOver.filter((one) => covers.includes(one.month));
    // An unknown carry stays null even if something was taken over, because that part alone would
    // pass for the whole.
    return before === null ? null : came.reduce((sum, { minor }) => sum + minor, before);
  };
  const months: VatMonth[] = [];
  const fields: AuditInputField[] = [];
  const sources = [];
  for (const { month, covers, row, totals } of returns) {
    // A typed month is set against a return only if that return covers a single month; a quarter's
    // totals can't be compared with one month.
    const manual = covers.length === 1 ? typed.get(month) : undefined;
    // A filed 0 is a figure and stands; only a missing one is taken from the typed month.
    const amount = (key: Extract<keyof VatMonthRow, `${string}Minor`>) =>
      totals[key] ?? manual?.[key] ?? null;
    const taken = {
      month,
      covers,
      devralinanMinor: carriedInto(covers, month),
      kdv2: covers.some((each) => withheld.has(each) || typed.get(each)?.kdv2),
      matrahMinor: amount('matrahMinor'),
      hesaplananMinor: amount('hesaplananMinor'),
      indirilecekMinor: amount('indirilecekMinor'),
      devredenMinor: amount('devredenMinor'),
      odenecekMinor: amount('odenecekMinor'),
      iadeMinor: amount('iadeMinor'),
      tevkifatliAlimMinor: amount('tevkifatliAlimMinor'),
    };
    months.push(taken);
    // Returns outside the period still go into the months, but get no input field and no source.
    if (!inPeriod.includes(month)) continue;
    const ref = src('kayit', row.id, `KDV beyannamesi (${row.periodLabel})`, { table: 'declarations' });
    // No typed amount is passed, so alanKur reports no difference here. The next step sets the
    // value, which may be null, and a difference drawn from all the compared figures.
    const field = alanKur(
      { kind: 'kdv_beyan', field: month, label: `${row.periodLabel} KDV özeti`, unit: 'para' },
      { deger: 0, kaynak: 'beyanname', ayrinti: 'Gösterilen tutar matrahtır.', ref },
    );
    fields.push({ ...field, value: taken.matrahMinor, difference: manual ? kdvFarki(taken, manual) : null });
    sources.push(ref);
  }
  // Typed months outside the period are included too, as long as no return covers them.
  for (const row of typed.values())
    if (!filed.has(row.month))
      months.push({
        ...row,
        covers: [row.month],
        devralinanMinor: carriedInto([row.month], row.month),
        kdv2: row.kdv2 || withheld.has(row.month),
      });
  // With a typed month the field counts as typed, without one as missing; alanKur turns the
  // undefined amount into null.
  for (const month of inPeriod.filter((each) => !filed.has(each)))
    fields.push(
      alanKur(
        { kind: 'kdv_beyan', field: month, label: `${month} KDV özeti`, unit: 'para' },
        { neden: 'Bu ay için verilmiş KDV beyannamesi kaydı yok.' },
        typed.get(month)?.matrahMinor,
      ),
    );
  // The other side is filled in only now, so the differences above rest on figures as they were
  // stated. Both lists are sorted by month, since returns and typed months were added in separate
  // passes.
  return {
    months: months.map(withOtherSide).sort((a, b) => compareText(a.month, b.month)),
    fields: fields.sort((a, b) => compareText(a.field, b.field)),
    filedMonths: inPeriod.filter((month) => filed.has(month)),
    sources,
  };
}
