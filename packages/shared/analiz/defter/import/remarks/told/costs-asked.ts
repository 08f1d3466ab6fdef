// Columns that count as costs, or with what was earned, though they may be none of it.
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import { isOrdinaryCost } from '../../../ordinary-words.ts';
import { isSpentAtHome } from '../../../uncounted.ts';
import { COST_NAMED, numberIn } from '../../headings/cells.ts';
import type { KindColumn } from '../../kinds/kind-column.ts';
import { PAID_BY_CARD } from '../../orders/taken-off.ts';
import { KEPT } from '../../withheld/kept-tax.ts';
import type { Remark } from '../remark.ts';
import { isIncome, isSpent, sumOfRows } from './column-sums.ts';
import { askOf, type ToldList } from './told-list.ts';

/**
 * Picks out counted columns that may not be what they were counted as, and asks the user about
 * them. The helpers only filter: they hand back columns and change no count. costsAsked gathers
 * their groups with its own and passes each to askOf, which adds what the group's columns come to
 * over the rows without totals. Whether the list is all spent is decided by the caller beforehand,
 * since that answer silences the questions about assumed costs.
 */
const TEN = 10;
/**
 * No word boundary closes it, so endings pass: "tutari" and "masraflari" both name money.
 */
const MONEY_NAMED = /\b(?:ucret|bedel|tutar|gider|masraf|odeme|odenen|harcama|fiyat|para)/;
/**
 * The closing boundary lets "muvekkil adi" through but not "muvekkile", which OUTLAY takes as
 * money handed to a client.
 */
const PRINCIPAL = /^(?:muvekkil|mukellef)\b/;
/** What a lawyer pays for a case, its client pays him back. */
const OF_CASE = /^(?:dosya|dava|icra|takip|mahkeme|durusma|muvekkil)\b.*\b(?:masraf|gider|harc)/;
/**
 * Bound to the end of the heading: "dava harci" matches, "harc iadesi" doesn't.
 */
const FEE_OF_STATE = /\bharc(?:i|lari)?$/;
/** Or what a client got of the money that came for him. */
const OUTLAY =
  /\b(?:masraf|harc|harcama|bilirkisi|kesif|noter|posta|tapu|pul)\w*\b|^muvekkil(?:e|ine|lere)\b/;

const textOf = ({ heading }: KindColumn) => normalizeImportText(heading);

/** Beside amounts with kuruş whole numbers that aren't round may be a measure or a code, unless their heading names a cost. */
function maybeMeasures({ list, rows, own, isOfCosts }: ToldList): KindColumn[] {
  const isWhole = ({ column }: KindColumn) => rows.every((row) => numberIn(row, column).isInteger());
  // 1300 and 40 are round, 137 isn't, and one such row makes the whole column not round. Zero
  // counts as round.
  const isRound = ({ column }: KindColumn) => rows.every((row) => numberIn(row, column).mod(TEN).isZero());
  // Where every column is whole, being whole sets none apart, so nothing is asked; a list without
  // rows ends here too. Otherwise 137 and 42 beside a column with 1250.50 are asked about if no
  // test on kind, category or heading rules them out, while 1300 and 40 aren't.
  return own.every(isWhole)
    ? []
    : own.filter(
        (one) =>
          isOfCosts &&
          one.kind === null &&
          one.category === null &&
          list.isByKinds &&
          !MONEY_NAMED.test(textOf(one)) &&
          !isOrdinaryCost(textOf(one)) &&
          isWhole(one) &&
          !isRound(one),
      );
}

/** What was paid for a client, or what the state gets of him. */
function maybeOutlays({ list, rows, own, hasSides }: ToldList): KindColumn[] {
  // It is -1 where no heading names a client, and a row has no cell there.
  const ofClients = list.headings.findIndex((heading) => PRINCIPAL.test(normalizeImportText(heading)));
  // One row is enough, if it has both a client and an amount other than zero.
  const isForClients = ({ column }: KindColumn) =>
    rows.some((row) => cellText(row[ofClients]) && !numberIn(row, column).isZero());
  // The first two ways depend on the side: a case's costs must be spent, in a serbest_meslek book,
  // and a state fee must be income. The third takes either side, but needs a row that names a
  // client.
  return own.filter(
    (one) =>
      hasSides &&
      ((isSpent(one) && list.bookType === 'serbest_meslek' && OF_CASE.test(textOf(one))) ||
        (isIncome(one) && FEE_OF_STATE.test(textOf(one))) ||
        (OUTLAY.test(textOf(one)) && isForClients(one))),
  );
}

/** What a payer kept of an amount may be his commission, the tax that he withheld, or both: no share tells. */
function maybeTaxes({ list, own, hasSides }: ToldList): { column: number; heading: string }[] {
  // These are the list's own rows, heading included, unlike the rows of told. Where no given rows
  // are set they stand in, so headerRow has to fit both.
  const { rows, headerRow, given = rows, beside, mapping, bookType, livesOfDues } = list;
  const written = Array.from(given[headerRow] ?? [], normalizeImportText);
  // Any one of these settles the question, so that nothing is asked.
  const isTold =
    bookType === 'basit_usul' ||
    livesOfDues === true ||
    mapping.withholding !== undefined ||
    // A bank withholds none.
    written.some((text) => PAID_BY_CARD.test(text));
  // A column set as beside goes first; else the spent ones are looked at. With two or more of
  // those another is filled and nobody is asked.
  const [only, another] = beside ? [beside] : hasSides ? own.filter(isSpent) : [];
  return only && !another && !isTold && KEPT.test(written[only.column] ?? '')
    ? [{ column: only.column, heading: cellText(given[headerRow]?.[only.column]) }]
    : [];
}

/** What is to be done where a column that counts as a cost is none. */
export const IF_NO_COST = {
  inFile:
    'Gelirse başlığına “geliri” ekleyip, yanındaki gelirin bir bölümü, ortakların kendileri için aldığı ya da bankaya yatırılan paraysa sütunu silip dosyayı yeniden seçin.',
  choice:
    'Gelirse aşağıda “Gelir”i; yanındaki gelirin bir bölümü, ortakların kendileri için aldığı ya da bankaya yatırılan paraysa “Sayılmaz”ı seçin.',
};

/**
 * A column is kept out of a second question where the first covers it: measures need a list of
 * costs and assumed costs need one that isn't, so those two never meet.
 */
export function costsAsked(told: ToldList, areAllSpent: boolean): Remark[] {
  const { list, rows, own, hasSides, isOfCosts } = told;
  const withVat = own.filter((one) => one.holdsVat && list.isByKinds && list.bookType !== 'basit_usul');
  // A building lets its store-room, and hardly ever rents one.
  const mayBeLet = (one: KindColumn) =>
    list.ownsItsPlace === true && one.category === 'kira' && isSpent(one) && !COST_NAMED.test(textOf(one));
  // Assumed costs are left out when areAllSpent, because sidesAsked then asks about the spent
  // columns. A column that comes to zero is dropped, as its side changes nothing in the sum.
  const assumed = list.kinds.filter(
    (one) =>
      hasSides &&
      !areAllSpent &&
      !isOfCosts &&
      (one.isAssumed || mayBeLet(one)) &&
      !sumOfRows(rows, [one]).isZero(),
  );
  const kept = maybeTaxes(told);
  // Compared by column number, since maybeTaxes makes new objects. The question about the home
  // below can use includes, because own and costs hold the same objects out of list.kinds.
  const costs = assumed.filter((one) => !one.isReturned && !kept.some(({ column }) => column === one.column));
  return [
    ...askOf(
      told,
      maybeMeasures(told),
      'Gider sayılan sütunların (toplam {toplam}) başlığı para olduğunu söylemiyor: {sütunlar}.',
      {
        inFile: 'Ölçü, sayı ya da kodsa sütununu silip dosyayı yeniden seçin.',
        choice: 'Ölçü, sayı ya da kodsa aşağıda “Sayılmaz”ı seçin.',
      },
    ),
    ...askOf(
      told,
      withVat,
      'KDV’si içinde olan sütunlar KDV’siyle birlikte sayıldı (toplam {toplam}): {sütunlar}.',
      withVat.length > 1
        ? 'Tutarları KDV’siz yazıp, başlığını da düzelterek dosyayı yeniden seçin.'
        : 'Oranını başlığına yazıp (“KDV %10 dahil”) ya da “KDV Oranı” sütunu ekleyip dosyayı yeniden seçin.',
    ),
    ...askOf(
      told,
      assumed.filter(({ isReturned }) => isReturned),
      'Alıştan iade sayılan sütunların (toplam {toplam}) başlığı kimin iade ettiğini söylemiyor: {sütunlar}.',
      'Müşteriler iade ettiyse başlığını “Satış iadesi” yapıp dosyayı yeniden seçin.',
    ),
    ...askOf(
      told,
      kept,
      'Alınan paradan kesilen tutar gider sayıldı (toplam {toplam}): {sütunlar}.',
      'Komisyonsa doğrudur. Ödeyenin kestiği gelir vergisiyse (stopaj) gider değildir, beyannamede vergiden düşülür: başlığını “Stopaj” yapıp, ikisi de varsa ayrı sütunlara yazıp dosyayı yeniden seçin.',
    ),
    ...askOf(
      told,
      costs,
      'Gider sayılan sütunların (toplam {toplam}) başlığı gider olduğunu söylemiyor: {sütunlar}.',
      IF_NO_COST,
    ),
    ...askOf(
      told,
      own.filter((one) => hasSides && isSpent(one) && !costs.includes(one) && isSpentAtHome(textOf(one))),
      'Gider sayılan sütunlardan bazıları evin masrafı görünüyor (toplam {toplam}): {sütunlar}.',
      {
        inFile: 'Öyleyse gider değildir: sütununu silip dosyayı yeniden seçin.',
        choice: 'Öyleyse gider değildir: aşağıda “Sayılmaz”ı seçin.',
      },
    ),
    ...askOf(
      told,
      maybeOutlays(told),
      'Müşteri ya da müvekkil adına ödenmiş olabilecek sütunlar var (toplam {toplam}): {sütunlar}.',
      {
        inFile:
          'Ondan alınan harç ve masraf ile ona aktarılan para ne gelir ne giderdir: öyleyse “Tutar” için ücret sütununu seçip gider sütununu boş bırakın.',
        choice:
          'Ondan alınan harç ve masraf ile ona aktarılan para ne gelir ne giderdir: öyleyse aşağıda “Sayılmaz”ı seçin.',
      },
    ),
  ];
}
