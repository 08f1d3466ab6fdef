// Sales that were cancelled within the days of a trial balance. Netting debits 391, too, and hides their VAT.
import { linesUnder } from '../../analiz/tablolar/lines/sums.ts';
import { type Decimal, HUNDRED } from '../../money/decimal.ts';
import { vatRatesOn } from '../../sheets/vat-rates.ts';
import { INVOICED_AHEAD, TURET_HESAPLAR, turetYaprakSatirlari } from './accounts.ts';
import { isVatOwed } from './own-month.ts';
import { creditsOf, debitsOf, type Lines } from './vat-lines.ts';

const { brutSatislar, hesaplananKdv, indirilecekKdv, devredenKdv, donemKari } = TURET_HESAPLAR.value;
/** Of the sales; each invoice is rounded. */
const ROUNDED_SHARE = 0.0005;

/** What was made payable and carried on needs all that 391 reckoned: the VAT came back on 191. */
function cameBackElsewhere(leaves: Lines): boolean {
  const owed = creditsOf(leaves.filter(isVatOwed));
  const held = linesUnder(leaves, [devredenKdv]);
  const carriedIn = creditsOf(held);
  const deducted = debitsOf(linesUnder(leaves, [indirilecekKdv]))
    .plus(carriedIn)
    .minus(debitsOf(held));
  const left = creditsOf(linesUnder(leaves, [hesaplananKdv]))
    .minus(deducted)
    .minus(owed);
  // Some print what was carried in among the debits.
  return [left, left.minus(carriedIn)].some((one) => one.abs().lte(1));
}

/** Where all VAT is one rate of all that was sold, what was taken off the sales took its VAT off 391 at that rate. */
export function withoutCancelledSales(lines: Lines, endDate: string): Lines {
  const leaves = turetYaprakSatirlari(lines);
  const sales = linesUnder(leaves, [brutSatislar]);
  // What belongs to later months leaves the sales without its VAT.
  const deferred = creditsOf(linesUnder(leaves, INVOICED_AHEAD));
  const [sold, cancelled] = [creditsOf(sales), debitsOf(sales).minus(deferred)];
  const isClosed = cancelled.gte(sold) || creditsOf(linesUnder(leaves, [donemKari])).gt(0);
  if (isClosed || cancelled.lte(0)) return lines;
  const vatLines = linesUnder(leaves, [hesaplananKdv]);
  const reckoned = creditsOf(vatLines);
  const rateOf = (base: Decimal) =>
    vatRatesOn(endDate).find((rate) =>
      base.times(rate).div(HUNDRED).minus(reckoned).abs().lte(sold.times(ROUNDED_SHARE)),
    );
  const rate = rateOf(sold);
  if (!rate || rateOf(sold.minus(cancelled)) || cameBackElsewhere(leaves)) return lines;
  const vat = cancelled.times(rate).div(HUNDRED).toDecimalPlaces(2);
  const holding = vatLines.find(
    ({ debitTotal, creditTotal }) => debitTotal?.gte(vat) && creditTotal?.gte(vat),
  );
  return lines.map((line) =>
    line === holding
      ? { ...line, debitTotal: line.debitTotal?.minus(vat), creditTotal: line.creditTotal?.minus(vat) }
      : line,
  );
}
