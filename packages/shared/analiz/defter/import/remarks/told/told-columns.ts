// Which side a column is on is told by its heading or proven by its figures: the user is asked where neither is so.
import { openColumns } from '../../headings/open-columns.ts';
import type { BookList } from '../../list/book-list.ts';
import { READ_AS_SHARE } from '../../orders/kept-back.ts';
import type { Remark } from '../remark.ts';
import { isCopy, isLeftOfThree, isSpent, isSumOfBefore, partsBefore } from './column-sums.ts';
import { costsAsked } from './costs-asked.ts';
import { againstOwnResult, missedColumns } from './own-result.ts';
import { isOfRent, sharesOf } from './shares.ts';
import { isAllSpent, sidesAsked } from './sides-asked.ts';
import { askOf, type ToldList, toldListOf } from './told-list.ts';

/** Income that is parted among several. */
const sharesAsked = (told: ToldList, shares: readonly { column: number; heading: string }[]): Remark[] =>
  isOfRent(told.list.headings)
    ? askOf(
        told,
        shares,
        'Kiranın hepsi gelir sayıldı, ama paylara bölünmüş (toplam {toplam}): {sütunlar}.',
        'Taşınmaz ortaksa herkes yalnız kendi payını bildirir: öyleyse “Tutar” için kendi payınızın sütununu seçin.',
      )
    : askOf(
        told,
        shares.map((one) => ({ ...one, heading: one.heading.replace(READ_AS_SHARE, '') })),
        'Bedelin hepsi gelir sayıldı, ama paylara bölünmüş (toplam {toplam}): {sütunlar}.',
        'Belgeyi siz kesiyorsanız doğrudur; öbür payı size fatura edildiğinde gider yazın. Size yalnız payınız ödeniyorsa “Tutar” için kendi payınızın sütununu seçin.',
      );

/** Columns that were counted with those of which they are made. */
function repeatedAsked(told: ToldList): Remark[] {
  const { list, rows, own } = told;
  const spent = list.kinds.filter(isSpent);
  // A stationer's "Kırtasiye" and "Oyuncak" before his "Ciro". Where nothing else was spent, that is asked about already.
  const departments = own.filter((one) => !isSpent(one)).flatMap((one) => partsBefore(rows, one, spent));
  return [
    ...askOf(
      told,
      own.filter(
        (one) => isLeftOfThree(rows, one, own) || isSumOfBefore(rows, one, own) || isCopy(rows, one, own),
      ),
      'Birlikte sayılan sütunlardan biri öbürlerinden çıkıyor (toplam {toplam}): {sütunlar}.',
      {
        inFile: 'Aynı para iki kez sayıldıysa sütunu silip dosyayı yeniden seçin.',
        choice: 'Aynı para iki kez sayıldıysa aşağıda “Sayılmaz”ı seçin.',
      },
    ),
    ...askOf(
      told,
      departments.length < spent.length ? departments : [],
      'Gider sayılan sütunlar her satırda yanlarındaki gelire eşit (toplam {toplam}): {sütunlar}.',
      {
        inFile: 'Satışların bölümleriyse sütunlarını silip dosyayı yeniden seçin.',
        choice: 'Satışların bölümleriyse aşağıda “Sayılmaz”ı seçin.',
      },
    ),
  ];
}

/** What its user has to tell of a list with a column for each kind, and the columns that were asked about or are open. */
export function toldColumns(list: BookList): { remarks: Remark[]; asked: readonly { heading: string }[] } {
  const told = toldListOf(list);
  const { rows, own, isOfCosts } = told;
  const { headings, mapping, kinds, isByKinds } = list;
  const open = openColumns(list.rows, list.headerRow, mapping, kinds);
  const areAllSpent = isAllSpent(told, open.length > 0);
  const shares = isOfCosts ? [] : sharesOf(rows, headings, mapping, isByKinds ? own : null);
  const missed = missedColumns(told);
  return {
    remarks: [
      ...sidesAsked(told, areAllSpent),
      ...costsAsked(told, areAllSpent),
      ...sharesAsked(told, shares),
      ...repeatedAsked(told),
      ...againstOwnResult(told, missed),
    ],
    asked: [...open, ...missed, ...shares],
  };
}
