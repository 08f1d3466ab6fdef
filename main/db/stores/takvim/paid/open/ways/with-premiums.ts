// Transfers that hold the staff's premium beside the taxes: “Vergi SGK”, or all that an accountant pays for his client.
import { addDays } from '#shared/dates/iso-date.ts';
import { isOpenCashflowItem } from '#shared/nakit/records/statuses.ts';
import { taxesPaidBy } from '#shared/parametre/payment-title.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { ofisTaxKey, returnKey, taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { CashflowItemRow } from '../../../../nakit/cashflow-items.ts';
import { namesAccountantsFee, PREMIUM_DUE_DAYS } from '../../../moved-taxes.ts';
import type { TaxDeadlineRow } from '../../../tax-calendar.ts';
import { dayOf } from '../../payments/tax-payments.ts';
import { sumOf } from '../../sums.ts';
import type { OpenTaxes } from '../open-taxes.ts';
import { explainShares, openOn, selectionsOf } from './together.ts';

const PREMIUM = ofisTaxKey(TAKVIM_VERGI_TURLERI.sgk);
/** Less than this share of another month's is no longer the same. */
const WHOLE_SHARE = 0.8;

const namesPremium = ({ title }: CashflowItemRow): boolean => taxesNamedIn(title).has(PREMIUM);
const namesFee = ({ title }: CashflowItemRow): boolean => namesAccountantsFee(title);

/** “SGK tahsilatı”; “Vergi ve SGK” pays whatever is due. */
const namesPremiumAlone = ({ title }: CashflowItemRow): boolean => {
  const taxes = taxesPaidBy(title);
  return taxes?.size === 1 && taxes.has(PREMIUM);
};

interface Share {
  deadline: TaxDeadlineRow;
  minor: number;
}

/** What a transfer may have paid, and what that leaves of it. */
interface Choice {
  slips: readonly Share[];
  restMinor: number;
}

interface Month {
  /** None where the premium was paid alone. */
  item: CashflowItemRow | null;
  /** The premium was paid beside it: whatever the taxes leave is the accountant's fee. */
  isApart: boolean;
  /** The one with the most slips first. */
  choices: readonly Choice[];
}

/** What a transfer may hold of a month's slips that nothing else has paid. */
function choicesOf(open: OpenTaxes, item: CashflowItemRow, after: string, until: string): Choice[] {
  const slips = openOn(open, item, [])
    .filter(({ deadline: { dueDate } }) => after < dueDate && dueDate <= until)
    .map(({ deadline, minor, duties: [dutyMinor = 0] }) => ({ deadline, minor: minor + dutyMinor }));
  return [...selectionsOf(slips), []]
    .toSorted((a, b) => b.length - a.length)
    .flatMap((some) => {
      const restMinor = item.amountMinor - some.reduce((sum, { minor }) => sum + minor, 0);
      const wagesMinor = some.reduce((sum, { deadline }) => sum + open.asked.wagesDutyOf(deadline), 0);
      // Beyond the taxes their slips may ask for that of the wages alone.
      return restMinor < 0 ? [] : { slips: some, restMinor: restMinor <= wagesMinor ? 0 : restMinor };
    });
}

/** The largest transfer of each month that may hold more than taxes, or what was paid for its premium alone. */
function readMonths(open: OpenTaxes): Month[] {
  const { payments } = open;
  const made = payments.entered.filter((item) => !isOpenCashflowItem(item));
  const mixed = [
    ...made.filter((item) => payments.isMoved(item) && (namesPremium(item) || namesFee(item))),
    ...payments.toAccountant,
  ].filter((item) => !open.isExplained(item) && !namesPremiumAlone(item));
  if (!mixed.length) return [];
  const premiums = payments.deadlines
    .filter((deadline) => returnKey(deadline) === PREMIUM)
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate));
  return premiums.flatMap(({ dueDate }, at): Month | [] => {
    const [before, next] = [premiums[at - 1], premiums[at + 1]];
    if (!before || !next) return [];
    const [from, to] = [dueDate, next.dueDate].map((day) => addDays(day, -PREMIUM_DUE_DAYS));
    const isOfMonth = (item: CashflowItemRow) => (from ?? '') <= dayOf(item) && dayOf(item) < (to ?? '');
    const apartMinor = sumOf(made.filter((item) => namesPremiumAlone(item) && isOfMonth(item)));
    const [item] = mixed.filter(isOfMonth).sort((a, b) => b.amountMinor - a.amountMinor);
    const choices = item ? choicesOf(open, item, before.dueDate, dueDate) : [];
    if (item && choices.some(({ slips }) => slips.length)) return { item, isApart: apartMinor > 0, choices };
    return apartMinor ? { item: null, isApart: false, choices: [{ slips: [], restMinor: apartMinor }] } : [];
  });
}

const sumOfSlips = ({ slips }: Choice): number => slips.reduce((sum, { minor }) => sum + minor, 0);

/**
 * The same staff, and the same accountant, cost as much each month: a transfer holds all taxes that were due, unless one of them
 * explains by more than half of its own sum why a month differs from those around it.
 */
function steadiest(months: readonly Month[]): Choice[] {
  let paths: { gap: number; chosen: Choice[] }[] = [{ gap: 0, chosen: [] }];
  const best = (some: typeof paths) => some.reduce((least, one) => (one.gap < least.gap ? one : least));
  for (const { choices } of months) {
    const mostMinor = Math.max(...choices.map(sumOfSlips));
    paths = choices.map((choice) =>
      best(
        paths.map(({ gap, chosen }) => {
          const before = chosen.at(-1)?.restMinor ?? choice.restMinor;
          const withoutMinor = mostMinor - sumOfSlips(choice);
          const moreGap = Math.abs(choice.restMinor - before) + withoutMinor / 2;
          return { gap: gap + moreGap, chosen: [...chosen, choice] };
        }),
      ),
    );
  }
  return best(paths).chosen;
}

/**
 * What a transfer leaves beside the taxes that were due is like the premium of other months, or like the accountant's fee. What says
 * that it is for taxes and premiums has paid both where no other month tells more.
 */
export function payWithPremiums(open: OpenTaxes): void {
  const all = readMonths(open);
  for (const isApart of [false, true]) {
    const months = all.filter((month) => month.isApart === isApart);
    const chosen = months.length ? steadiest(months) : [];
    for (const [at, { item, choices }] of months.entries()) {
      const own = chosen[at];
      if (!item || !own?.slips.length) continue;
      const around = [chosen[at - 1], chosen[at + 1]].flatMap((one) => one?.restMinor ?? []);
      const isUsual = ({ restMinor }: Choice) =>
        around.some(
          (other) => restMinor >= other * WHOLE_SHARE && (!isApart || other >= restMinor * WHOLE_SHARE),
        );
      if (!isUsual(own) && !namesPremium(item) && !namesFee(item)) continue;
      explainShares(open, item, new Map(own.slips.map(({ deadline, minor }) => [deadline, minor])));
      const isFeeAlone = namesFee(item) && !namesPremium(item);
      if (own.restMinor && !isApart && !isFeeAlone) open.premiumsBeside.push({ item, minor: own.restMinor });
      const [most = own] = choices;
      // It may as well have held all of them, and less for the premium.
      for (const { deadline } of most.slips)
        if (!own.slips.some((one) => one.deadline === deadline)) open.perhapsHeld.set(deadline, item);
    }
  }
}
