// What a year's books hold as tax that was paid in advance: the provisional tax of its quarters, and what others withheld.
import type { Steps } from '#shared/data/steps.ts';
import { monthOf } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import { formatTRY } from '#shared/text/display.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { isPrepaidOfYear, PREPAID_TAX_ACCOUNT, PREPAID_TAX_ACCOUNTS } from '#shared/vergi/withheld-tax.ts';
import type { Db } from '../../db/connection.ts';
import { guncelTlMuavin } from '../../db/stores/belge/current-ledger.ts';
import { ledgerEntriesOfAmounts } from '../../db/stores/belge/ledger-entries.ts';
import { namedFiscalYear, taxQuartersOfYear } from '../../db/stores/sirket/fiscal-years.ts';
import { linesUnder, type MizanSatirlari, mizanSatirlariInSteps } from './analysis.ts';
import { declaredTaxes } from './declared.ts';

interface Asked {
  companyId: string;
  yil?: number | null | undefined;
  periodId: string | null;
}

/** Where a tax stands that was declared and isn't paid yet. */
const OWED_TAX = ['360', '368', '369'];
/** Returns and books round their kuruş each on their own. */
const ROUNDED = 1;

const isProvisional = ({ ad }: { ad: string }) => taxesNamedIn(ad).has('gecicivergi');

interface Quarters {
  /** Of all quarters but the last. */
  inYear: Decimal;
  last: Decimal;
}

/**
 * Whether the books hold the last quarter's tax, too: some book it on the year's last day, others when it is paid. Null where
 * neither the accounts' names nor the ledger tell.
 */
function* holdsLastQuarter(
  db: Db,
  companyId: string,
  { run, satirlar }: MizanSatirlari,
  { inYear, last }: Quarters,
): Steps<boolean | null> {
  const reaches = (amount: Decimal, wanted: Decimal) => amount.plus(ROUNDED).gte(wanted);
  const ofQuarters = linesUnder(satirlar, PREPAID_TAX_ACCOUNT).filter(isProvisional);
  // Closing the year moves them to 371.
  const paid = topla(ofQuarters.map(({ net, borc }) => (net.isZero() ? borc : net)));
  if (reaches(paid, inYear.plus(last))) return true;
  if (ofQuarters.length && reaches(paid, inYear) && reaches(inYear, paid)) return false;
  const found = yield* guncelTlMuavin(db, companyId, run.periodId, [PREPAID_TAX_ACCOUNT]);
  if (found.durum === 'var' && found.held && found.held.to >= run.periodEnd) {
    const days = { from: `${monthOf(run.periodEnd)}-01`, to: run.periodEnd };
    return ledgerEntriesOfAmounts(db, found.ledger, { ...days, amounts: [decimalToMinor(last)] }).some(
      ({ accountCode, debitMinor }) => accountCode.startsWith(PREPAID_TAX_ACCOUNT) && debitMinor > 0,
    );
  }
  // Who has booked it owes it on that day.
  const debts = OWED_TAX.flatMap((account) => linesUnder(satirlar, account));
  const owed = (lines: typeof debts) => reaches(topla(lines.map(({ net }) => net.neg())), last);
  if (owed(debts.filter(isProvisional))) return true;
  const maybe = debts.filter((line) => isProvisional(line) || !taxesNamedIn(line.ad).size);
  return debts.length && !owed(maybe) ? false : null;
}

/** Tax that the year's books hold as paid in advance and no offer names: the form would call it still to be paid. */
export function* prepaidBeside(db: Db, asked: Asked, withheld: Decimal): Steps<string | null> {
  const { companyId, yil, periodId } = asked;
  const accounts = [...PREPAID_TAX_ACCOUNTS, ...OWED_TAX];
  const books = yil && (yield* mizanSatirlariInSteps(db, companyId, accounts, asked));
  if (!books || books.run.periodEnd !== namedFiscalYear(db, companyId, yil, periodId).endDate) return null;
  const prepaid = PREPAID_TAX_ACCOUNTS.flatMap((account) => linesUnder(books.satirlar, account));
  const held = topla(prepaid.flatMap(({ ad, net }) => (isPrepaidOfYear(ad) ? net : [])));
  const quarters = taxQuartersOfYear(db, companyId, yil, periodId);
  const { defterdekiGecici, oncekiGecici } = declaredTaxes.get();
  const { inYear, afterYear, lacksLast, isWhole } = defterdekiGecici(db, companyId, quarters);
  const beside = held.minus(inYear).minus(withheld);
  // Whoever came amid the year has paid quarters that aren't recorded here; the last return has calculated them, too.
  const calculated = oncekiGecici(db, companyId, quarters).hesaplanan(quarters.length + 1)?.value ?? ZERO;
  const ofOthers = Decimal.max(calculated.minus(inYear).minus(afterYear).minus(withheld), ZERO);
  const mayHoldLast = beside.gte(afterYear.plus(ofOthers));
  const holdsLast =
    mayHoldLast && !beside.minus(afterYear).abs().lte(ROUNDED) && afterYear.gt(0)
      ? yield* holdsLastQuarter(db, companyId, books, { inYear: inYear.plus(ofOthers), last: afterYear })
      : mayHoldLast;
  const rest = holdsLast === false ? beside : mayHoldLast ? beside.minus(afterYear) : beside;
  const paidLater = lacksLast
    ? ' Yıl bittikten sonra ödenen 4. dönem geçici vergisi bu tutarda yoksa onu da ekleyin.'
    : '';
  if (!rest.gt(0)) return null;
  const told = `193 ve 371 hesaplarında burada önerilmeyen ${formatTRY(rest)} peşin ödenmiş vergi var;`;
  if (!isWhole) return `${told} bu yılınsa ödenen geçici vergi ya da kesinti olarak yazın.${paidLater}`;
  // Only what was accrued is taken off (GVK mükerrer md. 120).
  const accrued = lacksLast ? ', 4. dönemin tahakkuk eden vergisiyse ödenen geçici vergi' : '';
  const unsure =
    holdsLast === null
      ? ` 4. dönemin ${formatTRY(afterYear)} vergisi yıl içinde deftere yazılmadıysa tutar ${formatTRY(beside)} olur.`
      : '';
  return `${told} verilen beyannameler bu tutarı istemiyor.${unsure} Bu yıl sizden kesildiyse kesinti${accrued} olarak yazın; iki kez ya da fazla ödenmiş geçici vergiyse yazmayın: mahsup edilmez, vergi dairesinden geri istenir (VUK md. 120, 122).`;
}
