// What is said of a list's people: who was left out, who may be nobody, and who stands there more than once.

import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { totalDoubts } from '../../../../sheets/list-total.ts';
import { hasBothPremiums, sharedMonths } from '../../one-month.ts';
import { cellIn, minorIn } from '../columns/table.ts';
import { FULL_MONTH } from '../earnings/part-of-month.ts';
import { strangersIn } from '../person/strangers.ts';
import { TOTAL_ROW } from '../reading/people.ts';
import { HALF_LIRA, isListTotal, nameOf } from '../reading/sum-rows.ts';
import { joinedNote, nameColumns } from '../sheet/workplaces.ts';
import { few, type Note, type Told, titleOf, wageIn } from './told.ts';

export const joinedLists: Note = ({ found }) => joinedNote(found.sheet);

/**
 * Parts the name from the reason in a skipped row's text. Each text must hold it, since the rows
 * are grouped by all that follows from here on. More than three with one reason become one
 * sentence, with the names shortened by few() and the reason said once; up to three stay as they
 * are.
 */
const LEFT_OUT = ' atlandı: ';
/** A list of a whole year has hundreds of rows that are left out for one reason. */
export const skippedRows: Note = ({ people }) =>
  [...Map.groupBy(people.skipped, (text) => text.slice(text.indexOf(LEFT_OUT)))].flatMap(([reason, texts]) =>
    texts.length > 3 ? few(texts.map((text) => text.slice(0, -reason.length))) + reason : texts,
  );

export const partTimeDays: Note = ({ partTimers }) =>
  partTimers.size > 0 &&
  `${few([...partTimers].map(([name, days]) => `${name} (${days} gün)`))}: prim günü listede yok, son kayıtlı bordrodan alındı; değiştiyse düzeltin.`;

/** Rows that couldn't be read are missing from the sum, and are named already. */
export const otherTotal: Note = ({ people, list, earnings }) =>
  people.skipped.every((text) => text.includes(TOTAL_ROW)) &&
  totalDoubts(list.rows, list.layout.headerRow, [
    { label: 'brüt', column: earnings.column, amounts: people.grosses },
  ]);

export const daysOfWork: Note = (told) => {
  // Set only if the list's days were counted as days of work; otherwise there is nothing to
  // explain.
  const { workdays } = told.list;
  if (!workdays) return null;
  // Unknown days are no fewer days, so null is left out.
  const fewer = told.people.rows.filter(({ days }) => days !== null && days < FULL_MONTH);
  // Built even if nobody has fewer days, but added below only if somebody has.
  const ofFewer = `; ${few(fewer)} ücretli izinde ya da hafta tatilindeyse prim gününü ${FULL_MONTH} yapıp ücretini tamamlayın`;
  return `${titleOf(told, told.columns.days)} iş günü sayıldı: ${workdays} iş günü tam aydır (${FULL_MONTH} prim günü)${fewer.length ? ofFewer : ''}.`;
};

export const untaxedWork: Note = ({ people, titles, reading }) => {
  const exempt = people.rows.filter(({ exemptWork }) => exemptWork !== 'yok');
  // A list with a column of its own for exemption has answered the question, so nothing is asked.
  const isSaid = titles.some((title) => /istisna|muaf/.test(normalizeImportText(title)));
  if (exempt.length && !isSaid && reading.people.employer === null)
    return `${few(exempt)}: konutta çalışan kapıcı ya da ev hizmetlisi sayıldı, vergisi hesaplanmaz; işyerinde çalışıyorsa “Vergiden istisna” sütununda “Yok” seçin.`;
};

/** Whoever stands below a list's sum, and in no further one: costs and other payments do, too. */
function namedBelowTotal({ list, people, earnings, columns }: Told): string[] {
  // `sum` runs over the whole list, `ofLast` from the last sum that fitted. After 100.000 and
  // 200.000 a total of 300.000 fits both; after another 50.000 a total of 50.000 fits `ofLast` and
  // one of 350.000 fits `sum`. So sums of sections and of the whole list are both recognised.
  let [sum, ofLast, isSummed] = [0, 0, false];
  let names: string[] = [];
  for (const [at, row] of list.rows.entries()) {
    const name = nameOf(row, columns);
    const gross = people.grosses.get(at);
    // Only rows with a gross read for them are people. `grosses` is keyed by the index in
    // list.rows, so rows mustn't be filtered before this loop.
    if (gross !== undefined) {
      sum += gross;
      ofLast += gross;
      names.push(name);
    } else if (at > list.layout.headerRow && isListTotal(row, name)) {
      const total = minorIn(cellIn(row, earnings.column));
      // A total that is empty, zero or more than HALF_LIRA off proves nothing, and the names
      // gathered so far stay.
      if (!total || ![sum, ofLast].some((one) => Math.abs(one - total) <= HALF_LIRA)) continue;
      // Those above a sum that fits belong to the list, so their names are dropped. `sum` isn't
      // reset, as a later total may hold everybody.
      [ofLast, names, isSummed] = [0, [], true];
    }
  }
  // Without any sum that fitted, `names` would be the whole list, so nobody is named.
  return isSummed ? names.filter(Boolean) : [];
}

export const perhapsNobody: Note = (told) => {
  const { taken, list, columns, month } = told;
  const below = namedBelowTotal(told);
  // Those below the total are taken out, as the first note names them already, and so is anybody
  // paid in an earlier month. The gross handed over is the list's wage of the row.
  const strangers = strangersIn(
    taken.map((one) => ({ ...one, gross: wageIn(told, one.row) })),
    list.rows,
    nameColumns(columns),
  ).filter((name) => !below.includes(name) && !month.paidBefore(name));
  return [
    below.length > 0 && `${few(below)}: listenin toplamından sonra geliyor; personel değilse silin.`,
    strangers.length > 0 && `${few(strangers)}: listedeki diğer kişilere benzemiyor; personel değilse silin.`,
  ];
};

export const sumsBesideNames: Note = ({ list, columns }) =>
  list.heads.length > 0 &&
  `${few(list.heads.map((row) => nameOf(row, columns)))}: listedekilerin toplamı sayıldı, personel olarak alınmadı.`;

export const repeatedPeople: Note = ({ people: { rows, repeated }, month }) => {
  // People whose rows are taken for one month shared by two kinds of premium. They get their own
  // note and are kept out of the other two.
  const shared = new Set([...sharedMonths(rows, month.period).keys()].map(({ name }) => name));
  const apart = [...repeated].filter((name) => !shared.has(name));
  // Splits the remaining names by whether their rows have both kinds of premium: the `true` pass
  // gives `changed`, the `false` pass `others`. So each repeated name stands in just one of the
  // three notes.
  const [changed = [], others = []] = [true, false].map((isChanged) =>
    apart.filter((name) => hasBothPremiums(rows.filter((row) => row.name === name)) === isChanged),
  );
  return [
    shared.size > 0 &&
      `${few([...shared])}: ay içinde emekli olup çalışmayı sürdürmüş sayıldı; primleri satır satır, asgari ücret istisnası bir kez hesaplanır. Ayrı kişilerse adlarını farklı yazın.`,
    changed.length > 0 &&
      `${few(changed)} hem emekli hem emekli olmayan satırda; ay içinde emekli olduysa her satıra kendi prim gününü yazın, yoksa ayrı ayrı hesaplanır.`,
    others.length > 0 &&
      `${few(others)} listede birden fazla satırda ve ayrı ayrı hesaplanır; aynı ücretse fazlasını silin, ayrı ücretlerse satırları birleştirin.`,
  ];
};
