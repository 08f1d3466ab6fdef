// Taxes and premiums whose payment a company's ledger alone shows: many an office records it nowhere else.
import { daysBetween } from '#shared/dates/iso-date.ts';
import { UNPAID_TAX_TOLD_DAYS } from '#shared/nakitplan/plan.ts';
import { TAKVIM_VERGI_TURLERI } from '#shared/parametre/seeds/calendar.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { normalizeForSearch } from '#shared/text/folding.ts';
import type { LedgerDebit } from '../../../belge/taxes-paid.ts';
import { ledgerAccount } from '../../loaded-statements.ts';
import { type MovedPayment, shownPayment } from '../../moved-taxes.ts';
import type { TaxDeadlineRow } from '../../tax-calendar.ts';
import type { AskedTaxes } from '../asked/asked-taxes.ts';
import { paysOwnPremium } from '../payments/deadline-words.ts';

/** The same as the movement of a bank that nobody has recorded. */
const asMovement = (companyId: string, debit: LedgerDebit, title = debit.text): MovedPayment => ({
  item: shownPayment(
    { id: debit.id, companyId, title, day: debit.on, amountMinor: debit.minor, currency: 'TRY' },
    debit.isPremium ? 'manuel' : 'vergi',
  ),
  from: ledgerAccount(companyId),
  isToOffice: !debit.isPremium,
  byCode: null,
  isNotedAtEnd: debit.isNotedAtEnd,
});

/** The taxes whose returns ask for just so much, else the withheld one that is as much with the duty of the wages. */
function taxesOfSum(
  { on, minor }: LedgerDebit,
  deadlines: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
): ReadonlySet<string> {
  const just = deadlines.filter((one) => asked.isAskedOn(one, on, minor));
  const isWithWages = (one: TaxDeadlineRow) => {
    const overMinor = minor - (asked.toPayOf(one) ?? 0);
    const isNear = Math.abs(daysBetween(one.dueDate, on) ?? Infinity) <= UNPAID_TAX_TOLD_DAYS.value;
    return isNear && overMinor > 0 && overMinor <= asked.wagesDutyOf(one);
  };
  return new Set((just.length ? just : deadlines.filter(isWithWages)).map(({ taxType }) => taxType));
}

const onlyOne = (taxes: Iterable<string>): string | undefined => {
  const [tax, ...others] = taxes;
  return others.length ? undefined : tax;
};

/**
 * What ledgers show as paid for taxes: it left for the tax office, whatever its words. Each account mostly has one tax, and what
 * is owed there as income tax was withheld.
 */
export function taxesInLedger(
  companyId: string,
  debits: readonly LedgerDebit[],
  all: readonly TaxDeadlineRow[],
  asked: AskedTaxes,
): MovedPayment[] {
  const ofTaxes = debits.filter(({ isPremium }) => !isPremium);
  const deadlines = ofTaxes.length ? all.filter((one) => asked.toPayOf(one)) : [];
  const taxes = new Map(ofTaxes.map((debit) => [debit, taxesOfSum(debit, deadlines, asked)]));
  const accounts = Map.groupBy(ofTaxes, ({ accountCode }) => accountCode);
  const taxOfAccount = new Map(
    [...accounts].flatMap(([code, own]) => {
      const tax =
        code.length > '360'.length && onlyOne(new Set(own.flatMap((one) => [...(taxes.get(one) ?? [])])));
      return tax ? [[code, tax]] : [];
    }),
  );
  return ofTaxes.map((debit) => {
    const { text, accountCode } = debit;
    const ofSum = onlyOne(taxes.get(debit) ?? []);
    const isIncomeTax = accountCode.startsWith('360') && onlyOne(taxesNamedIn(text)) === 'gelirvergisi';
    const tax = ofSum ?? taxOfAccount.get(accountCode) ?? (isIncomeTax ? TAKVIM_VERGI_TURLERI.muhtasar : '');
    const title = `${text} (${tax})`;
    if (!tax) return asMovement(companyId, debit);
    return asMovement(companyId, debit, taxesNamedIn(title).size === 1 ? title : (ofSum ?? text));
  });
}

export const premiumsInLedger = (companyId: string, debits: readonly LedgerDebit[]): MovedPayment[] =>
  debits.flatMap((debit) =>
    debit.isPremium && !paysOwnPremium(normalizeForSearch(debit.text)) ? asMovement(companyId, debit) : [],
  );
