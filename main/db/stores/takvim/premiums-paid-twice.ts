// Premiums for the staff that were paid once more: no return tells what they are, so only the months before tell it.
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey } from '#shared/parametre/tax-deadline.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { CashflowItemRow } from '../nakit/cashflow-items.ts';
import type { TaxRecords } from './filed-taxes.ts';
import type { TaxDeadlineRow } from './tax-calendar.ts';

const PREMIUM = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);
/** Less than this share of the month before isn't all that a month owes: it was paid in halves. */
const WHOLE_SHARE = 0.8;
/** A month that nobody paid may be made up for until then. */
const MONTHS_MADE_UP_FOR = 3;

const dayOf = ({ settledOn, dueDate }: CashflowItemRow) => settledOn ?? dueDate;
const sumOf = (items: readonly CashflowItemRow[]) =>
  items.reduce((sum, { amountMinor }) => sum + amountMinor, 0);

const textOf = (title: string, first: CashflowItemRow, again: CashflowItemRow): string =>
  `${title}: çalışanların primi nakit planına, banka ekstresine ya da muavine göre iki kez ödenmiş görünüyor (${formatDate(dayOf(first))} ve ${formatDate(dayOf(again))}); ${formatMoneyMinor(again.amountMinor, 'TRY')} fazla. Ödeme iki kez yapıldıysa SGK’dan iadesini (5510 md. 89) ya da sonraki prim borçlarına mahsubunu isteyin, kayıt iki kez girildiyse birini iptal edin. İkinci bir işyerinin primiyse uyarıyı kapatabilirsiniz.`;

/**
 * The months in which just what was paid for them, or for the month before, was paid again: without it as much is left as before,
 * and neither the month before nor the next one has as many payments, as with staff in two places.
 */
export function premiumsPaidTwice(
  companyId: string,
  deadlines: readonly TaxDeadlineRow[],
  stateOf: TaxRecords['stateOf'],
): { deadline: TaxDeadlineRow; text: string }[] {
  const months = deadlines
    .filter(({ taxType }) => ofisTaxKey(taxType) === PREMIUM)
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))
    .map((deadline) => {
      const paid = stateOf(companyId, deadline).payments.flatMap(({ item }) =>
        isOpenCashflowItem(item) ? [] : item,
      );
      return { deadline, paid: paid.toSorted((a, b) => dayOf(a).localeCompare(dayOf(b))) };
    });
  const begin = months.findIndex(({ paid }) => paid.length);
  return months.flatMap(({ deadline, paid }, at) => {
    const [before, next] = [months[at - 1], months[at + 1]];
    const recent = months.slice(Math.max(begin, at - MONTHS_MADE_UP_FOR), at);
    if (!before || !recent.length || recent.some((one) => !one.paid.length)) return [];
    if (paid.length <= before.paid.length || paid.length <= (next?.paid.length ?? 0)) return [];
    // A later month without a payment was offset with it.
    const isOffset = months.slice(at + 1).some((one, index, after) => {
      return !one.paid.length && after.slice(index + 1).some((later) => later.paid.length);
    });
    if (isOffset) return [];
    for (const again of paid.toReversed()) {
      const first = [...paid, ...before.paid].find(
        (one) => one !== again && one.amountMinor === again.amountMinor,
      );
      const isWhole = sumOf(paid) - again.amountMinor >= sumOf(before.paid) * WHOLE_SHARE;
      if (first && isWhole) {
        const [one = first, other = again] = [first, again].sort((a, b) => dayOf(a).localeCompare(dayOf(b)));
        return [{ deadline, text: textOf(deadline.title, one, other) }];
      }
    }
    return [];
  });
}
