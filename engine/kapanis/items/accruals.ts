/*
 * Decides from trial balance lines whether prepaid costs and income collected ahead were carried
 * through the accruals accounts. accrualItem sums a short-term and a long-term account group for
 * each side, then tests the outcomes in order, and the first match returns. The wording and
 * evidence come from here, while item adds the title, labels and legal basis of the code. The
 * order matters, because the later messages rely on the earlier cases having been ruled out.
 */
import { creditSum, debitSum, groupFigure, isPositive } from '#shared/analiz/tablolar/lines/group-sum.ts';
import { hasTurnovers, linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { formatTRY } from '#shared/text/display.ts';
import { CLOSING_CHECKLIST_ACCOUNTS } from '../accounts.ts';
import { itemOf } from '../item.ts';
import type { ChecklistInput, ChecklistItem } from '../records.ts';

const accounts = CLOSING_CHECKLIST_ACCOUNTS.value;
const item = itemOf('DONEM_AYIRICI');

/** What was paid or received ahead, of which nothing has become a cost or income since. */
const linesUntouched = (lines: ChecklistInput['lines']) => [
  ...linesUnder(lines, accounts.prepaidShort).filter(
    ({ debitBalance, creditTotal }) => debitBalance.gt(0) && creditTotal?.isZero(),
  ),
  ...linesUnder(lines, accounts.deferredIncomeShort).filter(
    ({ creditBalance, debitTotal }) => creditBalance.gt(0) && debitTotal?.isZero(),
  ),
];

export function accrualItem({ lines }: ChecklistInput, interim: boolean): ChecklistItem {
  const pairs = [
    {
      short: debitSum(lines, accounts.prepaidShort),
      long: debitSum(lines, accounts.prepaidLong),
      shortCode: '180',
      longName: '280 Gelecek Yıllara Ait Giderler',
    },
    {
      short: creditSum(lines, accounts.deferredIncomeShort),
      long: creditSum(lines, accounts.deferredIncomeLong),
      shortCode: '380',
      longName: '480 Gelecek Yıllara Ait Gelirler',
    },
  ];
  const groups = pairs.flatMap(({ short, long }) => [short, long]);
  // Built before the first return because each outcome cites the same four sums as evidence, also
  // when none of them was found.
  const evidence = groupFigure(...groups);
  if (!groups.some(({ found }) => found))
    return item('belirlenemedi', {
      message:
        'Dönem ayırıcı hesapların (180 / 280, 380 / 480) dönem sonunda bakiyesi yok; peşin ödenen sigorta, kira gibi giderler veya peşin tahsil edilen gelirler doğrudan gider ya da gelir yazılmış olabilir.',
      recommendation:
        'Gelecek dönemlere ait peşin ödeme ve tahsilatları 180 / 280 ve 380 / 480 hesaplarına alıp dönemine göre gidere veya gelire aktarın.',
      evidence,
    });

  // Next year's share moves to the short-term account only at the end of the year.
  const unmoved = interim ? [] : pairs.filter(({ short, long }) => isPositive(long) && !isPositive(short));
  // A credit total of zero proves that nothing was released only where the trial balance carries
  // turnovers, hence the hasTurnovers guard. A prepaid line with a debit balance of 12.000 and a
  // credit total of 0 is listed; with a credit total of 1.000 it is not.
  const untouched = interim || !hasTurnovers(lines) ? [] : linesUntouched(lines);
  // Untouched lines are reported only where no long-term balance lacks its short-term share, since
  // that finding is the firmer one and has its own return below. The status stays undecided
  // because the whole amount may belong to next year.
  if (!unmoved.length && untouched.length)
    return item('belirlenemedi', {
      message: `${untouched.map(({ accountCode, accountName }) => `${accountCode} ${accountName}`.trim()).join(', ')}: yıl boyunca gidere ya da gelire hiç aktarım yapılmamış. Yıl içinde başlayan bir sigorta ya da kiranın bu yıla düşen payı da hâlâ bu hesapta olabilir.`,
      recommendation:
        'Poliçe ve sözleşmelerin başlangıç tarihine bakın; bu yılın aylarına düşen payı gidere (380 için gelire) aktarın. Tamamı gelecek yıla aitse bir işlem gerekmez.',
      evidence,
    });
  // During the year both lists are empty, so an interim trial balance with any of the groups found
  // ends here.
  if (!unmoved.length)
    return item('yapilmis', {
      message: `Dönem ayırıcı hesaplar kullanılmış (180 / 280 / 380 / 480 toplamı ${formatTRY(evidence.value)}).`,
      recommendation:
        'Peşin ödenen giderlerin ve tahsil edilen gelirlerin dönem payının gidere veya gelire aktarıldığını aylık olarak kontrol edin.',
      evidence,
    });

  const parts = unmoved.map(
    ({ long, longName, shortCode }) => `${longName} ${formatTRY(long.value)} iken ${shortCode} bakiyesi yok`,
  );
  // The contracts decide how much falls due within a year, so the impact is the full long-term
  // balance of the unmoved pairs, as a ceiling. With 50.000 on 280 and nothing on 180, it is
  // 50.000. The status and note must follow the spread to replace those of groupFigure.
  return item('yapilmamis', {
    message: `${parts.join('; ')}; yıl sonunda bir yıl içinde gidere veya gelire dönüşecek kısım kısa vadeli hesaba aktarılmamış görünüyor.`,
    recommendation: 'Sözleşme sürelerine göre gelecek yıl payını 280’den 180’e, 480’den 380’e aktarın.',
    evidence,
    impact: {
      label: 'Kısa vadeye aktarılacak en çok tutar (üst sınır)',
      figure: {
        ...groupFigure(...unmoved.map(({ long }) => long)),
        status: 'tahmini',
        note: 'Yeniden sınıflandırılacak tutar en çok bu kadardır; bir yıl içinde gidere veya gelire dönüşecek kısım sözleşmelerden hesaplanır.',
      },
    },
  });
}
