// Severance that only a bank shows: what was withheld from it is a cost as well, and its payment goes with a payroll's taxes.
import { formatMoneyMinor } from '../../../../../text/display.ts';
import { payrollIn } from '../../book/paid-payrolls.ts';
import { ofOtherLists } from '../../book/told-already.ts';
import { type CountedList, paysTax } from '../../judged/counted-list.ts';
import { isSeverance, stampOf } from '../../payroll/severance.ts';
import { doubtOf, namesOfSome, type Remark } from '../remark.ts';

export function severanceRemarks(
  counted: CountedList,
  isTaken: (entry: CountedList['entries'][number]) => boolean,
): Remark[] {
  const { list, entries, money, told } = counted;
  const paid = entries.filter(
    (entry) =>
      (list.isAccount || list.isAccountsList) &&
      money.isPaidOut(entry) &&
      isSeverance(entry.description) &&
      !told.maybePayments.has(entry) &&
      isTaken(entry),
  );
  // Without a payroll the tax office's money counts as it is paid.
  const isUntold =
    paid.length > 0 &&
    list.bookType !== 'basit_usul' &&
    paysTax(counted) &&
    payrollIn(ofOtherLists(list)).size > 0;
  return doubtOf(isUntold ? paid : [], (some) => {
    const stamp = some.reduce((sum, { amountMinor }) => sum + stampOf(Math.abs(amountMinor)), 0);
    return `Kıdem tazminatının yalnız ödenen neti gider sayıldı: ${namesOfSome(some)}. Kesilen damga vergisi (${formatMoneyMinor(stamp)}) de giderdir; tavanı aşan kısımdan gelir vergisi de kesilir. Tazminat bordrosunu yükleyin ya da vergiyi Kayıtlar sekmesinde “Kıdem tazminatı damga vergisi” adıyla gider olarak ekleyin.`;
  });
}
