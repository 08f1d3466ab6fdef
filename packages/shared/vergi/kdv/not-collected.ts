import type { ParsedMizanLine } from '../../analiz/tablolar/lines/parsed-mizan.ts';
import { linesUnder } from '../../analiz/tablolar/lines/sums.ts';
import { Decimal, ZERO } from '../../money/decimal.ts';
import { taxesNamedIn } from '../../parametre/tax-deadline.ts';
import { isVatRefund, isWithheldVat, WITHHELD_VAT_ACCOUNTS } from './carried.ts';

type Account = Pick<ParsedMizanLine, 'accountCode' | 'accountName'>;
/** What moved on the accounts, without the balances with which the books began. */
export type Moved = (
  isMeant: (account: Account) => boolean,
  side: 'debitTotal' | 'creditTotal',
) => Decimal | undefined;

const isOfVat = ({ accountName }: Account) => taxesNamedIn(accountName).has('kdv');
const isToPay = (account: Account) => account.accountCode.startsWith('360') && isOfVat(account);
const isAskedBack = (account: Account) =>
  linesUnder([account], WITHHELD_VAT_ACCOUNTS).length > 0 &&
  (isOfVat(account) || isVatRefund(account)) &&
  !isWithheldVat(account);

/**
 * What 391 was credited with though the seller neither collects nor declares it: VAT that buyers withhold, which many book on
 * a receivable or on both sides of 391, and that of cancelled invoices. The debits of 391 hold it beside the months' netting,
 * which moves the rest to 190, 191 and what is to be paid. Zero where no account tells what was to be paid.
 */
export function vatNotCollected(accounts: readonly Account[], movedOn: Moved): Decimal {
  const moved = (...given: Parameters<Moved>) => movedOn(...given) ?? ZERO;
  const on = (code: string) => (account: Account) => account.accountCode.startsWith(code);
  const onReceivable = moved(isWithheldVat, 'debitTotal');
  const carriedOn = moved(on('190'), 'debitTotal');
  const taxes = linesUnder(accounts, ['360']);
  const isTold =
    taxes.some(isOfVat) ||
    (carriedOn.gt(0) && taxes.every(({ accountName }) => taxesNamedIn(accountName).size > 0));
  if (!isTold) return onReceivable;
  const netted = [on('190'), on('191'), isToPay, isWithheldVat]
    .reduce((sum, isMeant) => sum.plus(moved(isMeant, 'creditTotal')), ZERO)
    .minus(carriedOn)
    .minus(moved(isAskedBack, 'debitTotal'));
  return onReceivable.plus(Decimal.max(moved(on('391'), 'debitTotal').minus(netted), ZERO));
}
