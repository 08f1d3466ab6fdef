// Columns that are never more than what their rows brought, and so count as parts of it though no figure proves them.
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { namesTotal } from '../../../../../sheets/list-total.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import type { Advice } from '../../headings/column-questions.ts';
import { RECEIVED } from '../../headings/day-columns.ts';
import { MAYBE_INCOME, MAYBE_SPENT, MAYBE_WITHIN } from '../../headings/read-names.ts';
import type { BookList } from '../../list/book-list.ts';
import { ask, type Remark } from '../remark.ts';
import { sumIn } from '../told/column-sums.ts';
import { IF_NO_COST } from '../told/costs-asked.ts';
import { IF_SPENT } from '../told/sides-asked.ts';
import { asWritten } from './own-totals.ts';

/** `told` asks about some of its columns already. */
export function withinTurnoverRemarks(list: BookList, told: readonly Remark[]): Remark[] {
  // Headings that `told` asks about. The last of the four groups below looks them up, by
  // normalized text, and leaves those columns out.
  const asked = new Set(told.flatMap((one) => (one.as === 'question' ? one.question.headings : [])));
  const { headings, headerRow } = list;
  // `headings` has the names given in reading, with marks such as MAYBE_WITHIN, while `names` has
  // the header as written. Both are looked up with the same column number, so their columns must
  // stay in line.
  const [names = [], ...below] = asWritten(list).slice(headerRow);
  // A row that names a total would count its figures again: 100 and 200 with a total row of 300
  // would come to 600.
  const rows = below.filter((row) => !row.some(namesTotal));
  // Within this function `asked` is the question's text and hides the set of the same name. The
  // tests passed in are written outside it, so they still see the set.
  const askAbout = (isOpen: (heading: string, name: string) => boolean, asked: string, advice: Advice) => {
    // The test gets the given heading and the normalized written name, but the question shows the
    // name as written, which is what the user finds in the file. Headings that aren't text are
    // passed over.
    const open = headings.flatMap((heading, column) =>
      typeof heading === 'string' && isOpen(heading, normalizeImportText(names[column]))
        ? [{ column, heading: cellText(names[column]) }]
        : [],
    );
    return ask(open, asked, advice, sumIn(rows, open));
  };
  // The first two groups share MAYBE_WITHIN and are split by RECEIVED, so a column falls into one
  // of them at most. That mark has to be the whole heading, while MAYBE_INCOME and MAYBE_SPENT are
  // looked for at its end.
  return [
    ...askAbout(
      (heading, name) => heading === MAYBE_WITHIN && RECEIVED.test(name),
      'Satışın hepsi gelir sayıldı; ondan gelen para (toplam {toplam}) onun içinde: {sütunlar}.',
      'Aradaki farkı satışa aracılık eden kestiyse o da giderdir: “Komisyon” sütunu ekleyip dosyayı yeniden seçin.',
    ),
    ...askAbout(
      (heading, name) => heading === MAYBE_WITHIN && !RECEIVED.test(name),
      'Toplamı hiç aşmayan sütunlar onun içinde sayıldı (toplam {toplam}): {sütunlar}.',
      {
        inFile:
          'Toplamın dışındaysa başlığına “ayrı”, satışların yanında bir giderse “gideri” ekleyip dosyayı yeniden seçin.',
        choice:
          'Toplamın dışında bir gelirse aşağıda “Gelir”i, satışların yanında bir giderse “Gider”i seçin.',
      },
    ),
    ...askAbout(
      (heading) => heading.endsWith(MAYBE_INCOME),
      'Gelir sayılan sütunların (toplam {toplam}) başlığı gelir olduğunu söylemiyor: {sütunlar}.',
      IF_SPENT,
    ),
    ...askAbout(
      (heading, name) =>
        heading.endsWith(MAYBE_SPENT) && ![...asked].some((other) => normalizeImportText(other) === name),
      'Gider sayılan sütunların (toplam {toplam}) başlığı gider olduğunu söylemiyor: {sütunlar}.',
      IF_NO_COST,
    ),
  ];
}
