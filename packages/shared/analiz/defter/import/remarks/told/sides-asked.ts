// Columns that may be on the other side than they were counted.
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { COST_NAMED, kindNamed, numberIn } from '../../headings/cells.ts';
import { ownNameOf } from '../../headings/said-columns.ts';
import { asNamed, type KindColumn } from '../../kinds/kind-column.ts';
import { DUES_OF_PLACE, PAID_OR_SOLD, PAID_TO_SHOPS } from '../../kinds/words.ts';
import { SHARED } from '../../orders/kept-back.ts';
import { doubt, type Remark } from '../remark.ts';
import { isIncome, isSpent, sumIn, sumOfRows } from './column-sums.ts';
import { COMMISSION, HANDED_ON } from './commissions.ts';
import { askOf, type ToldList } from './told-list.ts';

const NO_MONEY = /\b(?:no|numara\w*|sira|yil|hafta|km|kilometre|sayac|kod\w*)\b/;
/** A gross that only its commission proves is called so; rents and dues are received or paid. */
const OF_EITHER = /^ciro$|\b(?:kira|aidat|bagis)(?:i|si|lari)?(?: (?:bedel|tutar)i)?$/;

const textOf = ({ heading }: Pick<KindColumn, 'heading'>) => normalizeImportText(heading);

/** A bank gets what its owner has. */
const isGivenOn = (one: KindColumn) =>
  HANDED_ON.test(textOf(one)) && !/^(?:banka|hesa[bp])/.test(textOf(one));
/** Another's part of a fee is no more of it, nor is what whoever did the work gets for it. */
const isShare = (one: KindColumn) => SHARED.test(textOf(one)) || /^prim(?:i|ler)?$/.test(textOf(one));

/**
 * Whether nothing but costs was found though something may have been received. A haulier's freight and an agent's commission are
 * earned, though others pay such; purchases are none of it.
 */
export function isAllSpent(told: ToldList, hasOpen: boolean): boolean {
  const { list, rows, others, hasSides, isOfIncome } = told;
  const { kinds, mapping, defaultKind } = list;
  const spent = kinds.filter(isSpent);
  if (spent.length !== kinds.length || !(isOfIncome || !defaultKind)) return false;
  if (!hasSides && !(mapping.expenseAmount === undefined && list.isByKinds)) return false;
  const mayBeTaken = others.some(
    ({ column, heading }) =>
      hasSides &&
      column < (spent[0]?.column ?? 0) &&
      !NO_MONEY.test(normalizeImportText(heading)) &&
      sumOfRows(rows, [{ column }]).gt(sumOfRows(rows, spent)),
  );
  return (
    (isOfIncome || (mayBeTaken && !hasOpen) || !spent.every((one) => COST_NAMED.test(textOf(one)))) &&
    (spent.length > 1 || (hasSides && (isOfIncome || (others.length > 0 && !hasOpen))))
  );
}

/** Income of which its heading doesn't say so, whatever was chosen for the list. */
function unsureIncome({ list, own, isOfIncome, isOfCosts }: ToldList): KindColumn[] {
  // Whoever lists his costs pays dues.
  const received = own.filter(isIncome);
  const areDuesAlone =
    isOfCosts && received.length > 0 && received.every((one) => DUES_OF_PLACE.test(textOf(one)));
  const mayBeSpent = (one: KindColumn) =>
    isGivenOn(one) || (own.length > 1 && (one.isLikeCost === true || isShare(one)));
  return list.kinds.filter(
    (one) =>
      list.isByKinds &&
      one.column !== list.mapping.expenseAmount &&
      !isSpent(one) &&
      // Of a single column whoever chose its kind has told it.
      (one.isGuessed ?? (areDuesAlone || (one.isSummed ? !isOfIncome : isOfIncome && mayBeSpent(one)))),
  );
}

/** What is to be done where a column that counts as income is none. */
export const IF_SPENT = {
  inFile: 'Giderse başlığına “gideri” ekleyip dosyayı yeniden seçin.',
  choice: 'Giderse aşağıda “Gider”i seçin.',
};

/** An old rent beside the new one: what was received is one of them. */
function ofOneCollected({ list, rows, own, isOfIncome }: ToldList): Remark[] {
  const collected = list.mapping.collected ?? -1;
  const earned = own.filter((one) => (one.kind ? isIncome(one) : isOfIncome) && !one.isReturned);
  const isOneOfThem = rows.some(
    (row) =>
      numberIn(row, collected).gt(0) &&
      earned.filter(({ column }) => numberIn(row, column).gt(0)).length > 1 &&
      earned.some(({ column }) => numberIn(row, column).eq(numberIn(row, collected))),
  );
  return isOneOfThem
    ? doubt(
        `Tahsil edilen tutar, birlikte sayılan gelir sütunlarının (toplam ${sumIn(rows, earned)}) yalnız birine eşit: ${earned.map(({ heading }) => heading).join(', ')}. Öbürü ayrıca alınmadıysa sütununu silip dosyayı yeniden seçin.`,
      )
    : [];
}

export function sidesAsked(told: ToldList, areAllSpent: boolean): Remark[] {
  const { list, own, hasSides, isOfCosts } = told;
  // What a commission leaves proves a gross, but not whose sale it was: the chosen kind says that nothing was sold.
  const isCommissionPaid = hasSides && isOfCosts && own.some((one) => COMMISSION.test(textOf(one)));
  const gross = own.filter((one) => isCommissionPaid && isIncome(one) && OF_EITHER.test(textOf(one)));
  const unsure = unsureIncome(told);
  const taken = unsure.filter((one) => PAID_OR_SOLD.test(textOf(one)));
  const guessed = unsure.filter((one) => !taken.includes(one));
  // Whoever chose a cost for the list may have listed what he paid others.
  const otherwise = own
    .filter(
      (one) =>
        isOfCosts &&
        hasSides &&
        isIncome(one) &&
        !one.isReturned &&
        !unsure.includes(one) &&
        !gross.includes(one) &&
        // What figures have added to a heading isn't its user's.
        !kindNamed(ownNameOf(asNamed(one.heading))),
    )
    .map((one) => ({ ...one, heading: ownNameOf(one.heading) }));
  const spent = list.kinds.filter(isSpent);
  const ownSpent = own.filter(isSpent);
  return [
    ...askOf(
      told,
      gross,
      'Seçilen kayıt türü gider, ama komisyonun düşüldüğü tutar gelir sayıldı (toplam {toplam}): {sütunlar}.',
      'Ödediğiniz paraysa “Tutar” için bu sütunu seçip gider sütununu boş bırakın.',
    ),
    ...askOf(
      told,
      areAllSpent ? (ownSpent.length ? ownSpent : spent) : [],
      'Gelir sütunu bulunamadı; bu sütunlar gider sayıldı (toplam {toplam}): {sütunlar}.',
      {
        inFile: 'Gelirse başlığına “geliri” ekleyip dosyayı yeniden seçin.',
        choice: 'Gelirse aşağıda “Gelir”i seçin.',
      },
    ),
    ...ofOneCollected(told),
    ...askOf(
      told,
      taken.some((one) => PAID_TO_SHOPS.test(textOf(one))) ? [] : taken,
      'Ödeme yollarının sütunları satışın tahsilatı olarak gelir sayıldı (toplam {toplam}): {sütunlar}.',
      {
        inFile:
          'Giderin nasıl ödendiğini ya da hesabın bakiyesini gösteriyorlarsa silip dosyayı yeniden seçin.',
        choice:
          'Giderin nasıl ödendiğini ya da hesabın bakiyesini gösteriyorlarsa aşağıda “Sayılmaz”ı seçin.',
      },
    ),
    ...askOf(
      told,
      guessed,
      'Gelir sayılan sütunların (toplam {toplam}) başlığı gelir olduğunu söylemiyor: {sütunlar}.',
      IF_SPENT,
    ),
    ...askOf(
      told,
      otherwise,
      'Kayıt türü olarak gider seçildi, ama gelir sayılan sütunlar var (toplam {toplam}): {sütunlar}.',
      IF_SPENT,
    ),
  ];
}
