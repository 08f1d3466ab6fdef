// Columns of money of which nothing that was read or said tells where they went, and what the counted ones have in them.
import { normalizeImportText } from '../../../../../sheets/list-cells.ts';
import { cellText } from '../../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../../entries.ts';
import { isTenantsOwn } from '../../../landlords-costs.ts';
import { OWN_RENT } from '../../headings/equations.ts';
import { detectBookImportLayout } from '../../headings/layout.ts';
import type { ImportedEntry } from '../../imported-rows.ts';
import type { CountedList } from '../../judged/counted-list.ts';
import type { PaidMore } from '../../judged/paid-more.ts';
import type { BookList } from '../../list/book-list.ts';
import type { ListReading } from '../../outcome/list-reading.ts';
import { unaccountedColumns } from '../../outcome/unaccounted.ts';
import { mayBeEmployersPart } from '../../payroll/payroll.ts';
import type { Skipped } from '../../rows/read-rows.ts';
import { NO_AMOUNT } from '../../rows/readable.ts';
import { ask, minorOfAll, type Remark } from '../remark.ts';
import { othersSharesIn } from '../told/shares.ts';
import { asWritten } from './own-totals.ts';

/** What its user has told by choosing his own share: the whole and the others' shares aren't his. */
function sharesOfOthers(list: BookList, suggested: number | undefined): string[] {
  const { headerRow, headings, below, mapping, kinds } = list;
  // A list without an amount column gets -1, which matches no column, so the lookups below find no
  // heading for it.
  const { amount = -1 } = mapping;
  // The headings in `list` may have been changed since the file was opened; the names that the
  // user knows stand in the rows as written.
  const written = asWritten(list);
  const names = written[headerRow] ?? [];
  // Finds columns that are headed as the user's own rent now but weren't in his file, so the
  // heading came from a choice made after it was opened. A column that he had named so himself
  // tells of no such choice.
  const ownShares = [amount, ...kinds.map(({ column }) => column)].filter(
    (column) => cellText(headings[column]) === OWN_RENT && cellText(names[column]) !== OWN_RENT,
  );
  // Others' shares are sought beside the amount if it isn't the suggested one, and beside each
  // column found above. The result is given in the file's own headings, because the caller
  // compares it with headings as text.
  return [
    ...(amount === suggested ? [] : othersSharesIn(below, headings, amount)),
    ...ownShares.flatMap((column) => othersSharesIn(written.slice(headerRow + 1), names, column)),
  ].map((column) => cellText(names[column]));
}

/**
 * Finds columns by elimination: it takes those that the entries don't account for and drops each
 * one that was told already. It therefore has to run after the other remarks, with all of them in
 * `said`.
 */
export function lostColumnRemarks(
  list: BookList,
  entries: readonly ImportedEntry[],
  skipped: readonly Skipped[],
  paidMore: PaidMore,
  said: readonly Remark[],
): Remark[] {
  const { rows, headerRow, headings, defaultKind } = list;
  // Whoever chose another amount knows of the one that its heading names.
  const suggested = detectBookImportLayout(rows)?.mapping.amount;
  // Headings that need no further question: the one that holds what was paid beyond the counted,
  // the suggested amount, the others' shares, and whatever a question has listed by name.
  const told = new Set([
    ...(paidMore.rows.length ? [paidMore.heading] : []),
    cellText(headings[suggested ?? -1]),
    ...sharesOfOthers(list, suggested),
    ...said.flatMap((remark) => (remark.as === 'question' ? remark.question.headings : [])),
  ]);
  // Questions carry their headings as data, but doubts and the remarks that ask whether have them
  // just in their wording. So the wording is produced here and searched for the heading below.
  const texts = said.flatMap((remark) => {
    if (remark.as === 'whether') return remark.tell(remark.entries);
    return remark.as === 'doubt' ? remark.text : [];
  });
  // Rows skipped for lack of an amount aren't passed as left rows; those skipped for another
  // reason are. The reason is compared by its beginning, without the last character of
  // `NO_AMOUNT`, so a longer reason that starts alike is recognised too.
  const lost = unaccountedColumns({
    given: list.given ?? rows,
    rows,
    headerRow,
    entries,
    leftRows: new Set(
      skipped.flatMap(({ rowNo, reason }) => (reason.startsWith(NO_AMOUNT.slice(0, -1)) ? [] : rowNo)),
    ),
  }).filter(({ heading }) => !told.has(heading) && !texts.some((text) => text.includes(heading)));
  // Goods that came back lower each month's sales, and no kind of a whole list does.
  const areReturned =
    defaultKind !== null &&
    SALES_KINDS.includes(defaultKind) &&
    lost.every(({ heading }) => /\biade/.test(normalizeImportText(heading)));
  // True for returned goods and also as soon as a single lost column may be the employer's part.
  // For returns every lost column has to be one: a second column of another sort brings back the
  // general advice. The flag is put on the finished question below.
  const isOfMonth = areReturned || lost.some(({ heading }) => mayBeEmployersPart(rows, heading));
  return ask(
    lost,
    'Ne gelir ne gider sayılan tutar sütunları var (toplam {toplam}): {sütunlar}.',
    areReturned
      ? 'Tutarlardan düşülmemiş satıştan iadeyse KDV’siyle Kayıtlar sekmesinde emtia alışı olarak ekleyin.'
      : {
          inFile:
            'Sayılmaları gerekiyorsa dosyayı bir kez daha seçip “Tutar” için bu sütunu, kayıt türü için türünü seçin.',
          choice: 'Sayılmaları gerekiyorsa aşağıda “Gelir”i ya da “Gider”i seçin.',
        },
    minorOfAll(lost),
  ).map((remark) =>
    remark.as === 'question' ? { ...remark, question: { ...remark.question, isOfMonth } } : remark,
  );
}

/** A landlord's rent may have in it what he only hands on. */
export const withinRentRemarks = ({ letting }: CountedList, { contained }: ListReading): Remark[] =>
  ask(
    (letting.isLandlord ? contained : []).filter(isTenantsOwn).map((heading) => ({ heading })),
    'Kira sayılan tutarın içinde “{sütunlar}” de var.',
    'Yönetime ya da kuruma siz aktarıyorsanız kira değildir (GVK md. 70): öyleyse “Tutar” için yalnız kiranın sütununu seçin.',
  );
