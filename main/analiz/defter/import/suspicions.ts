// What its user has to answer before a list counts: what may be in the book twice or not belong there.
import { SALES_KINDS } from '#shared/analiz/defter/entries.ts';
import { ownCashDoubt } from '#shared/analiz/defter/import/accounts/own-cash.ts';
import { correctedDoubts } from '#shared/analiz/defter/import/again/corrected-list.ts';
import { paidBeforeDocument } from '#shared/analiz/defter/import/book/both-years.ts';
import { boughtBeforeDoubt } from '#shared/analiz/defter/import/book/bought-before.ts';
import { chartedTwiceDoubt } from '#shared/analiz/defter/import/book/charted-twice.ts';
import type { RecordedDocument } from '#shared/analiz/defter/import/book/duplicates.ts';
import { paidForEarlier } from '#shared/analiz/defter/import/book/earlier-payrolls.ts';
import { cancelledLately, takenAgain } from '#shared/analiz/defter/import/book/left-out-before.ts';
import { namesOfAll } from '#shared/analiz/defter/import/book/named-entries.ts';
import { moneyBeside, otherListsDoubts } from '#shared/analiz/defter/import/book/other-lists.ts';
import { nameOfDocument, paidBefore } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import { payrollIn } from '#shared/analiz/defter/import/book/paid-payrolls.ts';
import { rentsAheadDoubts, rentsPaidAhead } from '#shared/analiz/defter/import/book/rents-ahead.ts';
import { rentsPaidLaterDoubt, twoListsDoubts } from '#shared/analiz/defter/import/book/two-lists.ts';
import { type Doubt, isLeftOut, plainDoubts, whetherToTake } from '#shared/analiz/defter/import/doubts.ts';
import { entriesOfList } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import type { ImportedEntry } from '#shared/analiz/defter/import/imported-rows.ts';
import type { MoneyColumn } from '#shared/analiz/defter/import/outcome/money-columns.ts';
import { readingDoubts } from '#shared/analiz/defter/import/outcome/reading-question.ts';
import { isBesideMonthsWage } from '#shared/analiz/defter/import/payroll/leaving-pay.ts';
import { isBesideWages } from '#shared/analiz/defter/import/payroll/taxes-paid.ts';
import {
  advancesDoubt,
  paymentsDoubt,
  unsureDoubt,
} from '#shared/analiz/defter/import/remarks/entries/asked-entries.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { BookEntryRow } from '../../../db/stores/analiz/books.ts';
import { takenBackBefore, writtenAfter, writtenBefore } from '../year.ts';
import type { answersOf } from './answers.ts';
import { type BesideBook, placeOf, type ReadEntry } from './beside-book.ts';
import { MONTHS_OF_PAYMENT } from './book-sums.ts';
import { cancelledBefore } from './changed-since.ts';
import { otherYearsAsked } from './other-years.ts';
import { returnsTold, wagesTold, withWagesOf } from './returns-told.ts';
import { isDeducted, type TaxedBook } from './untold-taxes.ts';

/** Whether a question about two lists names an entry. */
function namedReader(questions: readonly string[]): (entry: RecordedDocument) => boolean {
  // The test is a plain substring search over all question texts joined together. The greedy
  // pattern drops everything up to the last closing quote that a space follows, so a printed name
  // such as “A” (10) is looked up as ” (10): the part inside the quotes plays no role, and what
  // follows it decides. Without questions the text is empty and such a name isn't found.
  const text = questions.join(' ');
  // Its column may have been added to its name since.
  return (entry) => text.includes(namesOfAll([entry]).replace(/^.*” /s, '” '));
}

/**
 * Taken from the function's return type, so a field added to the answers is known here without a
 * second declaration.
 */
type Answers = ReturnType<typeof answersOf>;

/** Within them a fee is paid for its receipt. */
const MONTHS_OF_FEES = 12;

/** What may pay something and is no correction of it; whoever loads a list anew corrects it. */
function paymentsIn({ rows, known, corrections, added }: BesideBook): ImportedEntry[] {
  // Once `known` has something in it, every correction's row goes into this set. While it is
  // empty, only rows whose stored entry was typed by hand do. With two corrections, one typed and
  // one from a list, an empty `known` bars only the first from being a payment.
  const corrected = new Set(
    corrections.flatMap(({ row, stored }) => (known.size || stored.source === 'elle' ? placeOf(row) : [])),
  );
  // Matched by row number and not by object, so all payments read from one row pass as soon as one
  // entry of that row is new.
  const newRows = new Set(added.map(({ rowNo }) => rowNo));
  // What is dropped here is no payment for the later steps either: `listDoubts` builds its
  // `isPayment` from this result, and most comparisons with other lists rely on that.
  return rows.payments.filter((entry) => newRows.has(entry.rowNo) && !corrected.has(placeOf(entry)));
}

/** What the list itself leaves open of its new entries. */
function ownDoubts(
  { asked, rows, added }: BesideBook,
  taxed: TaxedBook,
  payments: readonly ImportedEntry[],
  ofColumns: readonly string[],
): Doubt[] {
  const newRows = new Set(added.map(({ rowNo }) => rowNo));
  // Only the unsure entries and the advances are narrowed to new rows; `rows.doubts` and
  // `rows.ofRows` go in as they were read.
  const isNew = ({ rowNo }: ImportedEntry) => newRows.has(rowNo);
  // The order here is the order of the questions. The rent of an own home is kept out of the
  // unsure ones where homes are let, since it lowers their rents. The flag given to `unsureDoubt`
  // is true only if the book is no landlord's, isn't kept by the simple method and doesn't live of
  // dues.
  return [
    ...plainDoubts(rows.doubts),
    ...rows.ofRows,
    ...paymentsDoubt(payments, rows),
    ...plainDoubts(ofColumns),
    ...unsureDoubt(
      rows.unsure.filter((entry) => isNew(entry) && !isDeducted(taxed, entry)),
      !taxed.letting && asked.rules.bookType !== 'basit_usul' && !asked.rules.livesOfDues,
    ),
    // A rent that is paid ahead is earned at once (GVK md. 72).
    ...(taxed.letting ? [] : advancesDoubt(rows.advances.filter(isNew))),
  ];
}

/** What other lists of the book may tell as well. */
function twiceToldDoubts(
  beside: BesideBook,
  taxed: TaxedBook,
  answers: Answers,
  isPayment: (entry: RecordedDocument) => boolean,
): Doubt[] {
  const { asked, db, rows, inBook, cancelled, known, corrections, toldAgain, added } = beside;
  const { session, period, rules } = asked;
  // Decides more than the wording: it widens the search for later entries to 12 months and is
  // handed on to `paidBefore` and `twoListsDoubts`.
  const areFees = rules.bookType === 'serbest_meslek';
  const isListed = (entry: RecordedDocument) => entry.source !== 'elle' && !toldAgain.has(entry);
  // Only what came by another list is compared as a second list. Corrections, earlier purchases,
  // cancelled costs and own cash get the whole of `inBook` below, typed entries included.
  const ofLists = inBook.filter(isListed);
  // A fee may be paid long after its receipt.
  const later = writtenAfter(db, period, areFees ? MONTHS_OF_FEES : MONTHS_OF_PAYMENT).filter(isListed);
  // Earlier entries are fetched for the shorter span even in a book of fees; only the later ones
  // reach 12 months.
  const before = writtenBefore(db, period, MONTHS_OF_PAYMENT).filter(isListed);
  // Earlier months are left out on purpose of the name: `paidBefore` sees this period and later,
  // while the calls that need the past put `before` in front themselves.
  const all = [...ofLists, ...later];
  // Rows that already have a question of their own, so that a cancelled entry among them isn't
  // asked about a second time.
  const ofRows = new Set(rows.ofRows.flatMap((doubt) => doubt.rows));
  const ownShares = new Set(rows.ownShares);
  const newOnes = added.filter((entry) => !toldAgain.has(entry));
  // Each find gives its earlier money and all its rates to the `paid` set below: one find with two
  // rates adds three entries there.
  const paidAhead = paidBeforeDocument<BookEntryRow | ReadEntry>([...before, ...all], newOnes);
  // Payments are treated differently by each check: `correctedDoubts` gets a test that recognises
  // them, `twoListsDoubts` gets `rows.ofPayments`, and the checks for rents ahead and for charting
  // twice never see them. In the questions with a sum, count, total and names come from the same
  // `some`, so they agree.
  return [
    ...correctedDoubts(
      corrections,
      rows.entries,
      inBook,
      known,
      (entry) => isPayment(entry) || isLeftOut(entry, ownShares),
    ),
    ...plainDoubts(
      twoListsDoubts(ofLists, newOnes, {
        livesOfDues: rules.livesOfDues,
        ofSameList: entriesOfList(session.fileName, answers.own, answers.otherLists, [...before, ...all]),
        later,
        before,
        livesOfFees: areFees,
        paid: new Set([
          ...paidBefore(all, newOnes, areFees),
          ...paidAhead.flatMap(({ before: money, rates }) => [money, ...rates]),
        ]),
        duties: withWagesOf(returnsTold(db, period), wagesTold(session, asked.sheetIndex, newOnes)),
        ofPayments: rows.ofPayments,
      }),
    ),
    ...(taxed.letting ? rentsPaidLaterDoubt(newOnes, later) : []),
    ...rentsAheadDoubts(
      rentsPaidAhead<RecordedDocument>(
        newOnes.filter((entry) => !isPayment(entry)),
        [...before, ...ofLists],
      ),
    ),
    ...boughtBeforeDoubt(added, inBook),
    ...whetherToTake(
      cancelledLately(added, inBook, cancelled),
      (some) =>
        `Aynı adlı giderleri önceki ayda iptal etmiştiniz; bu dosyada yine ${some.length} tane var (toplam ${formatMoneyMinor(sumMinor(some.map(({ amountMinor }) => amountMinor)))}): ${namesOfAll(some)}. Faturası ya da ödemesi başka bir listeyle geliyorsa iki kez sayılır.`,
    ),
    ...whetherToTake(
      cancelledBefore(beside).filter((entry) => !isLeftOut(entry, ofRows)),
      (some) =>
        `Dosyadaki ${some.length} kaydı defterde iptal etmiştiniz (toplam ${formatMoneyMinor(sumMinor(some.map(({ amountMinor }) => amountMinor)))}): ${namesOfAll(some)}. Bu listeyle yeniden eklenir; iptaliniz geçerliyse sayılmaz.`,
    ),
    ...plainDoubts(ownCashDoubt(inBook, rows.moved)),
    ...chartedTwiceDoubt(
      newOnes.filter((entry) => !isPayment(entry)),
      inBook.filter((entry) => !toldAgain.has(entry)),
    ),
  ];
}

/** Other lists whose money may be this one's, unless a question names it already. */
function otherMoney(
  { asked: { period }, db, rows, inBook, cancelled, toldAgain, added, isKept }: BesideBook,
  answers: Answers,
  suspicions: readonly Doubt[],
  isPayment: (entry: RecordedDocument) => boolean,
): ReturnType<typeof moneyBeside> {
  // Works on the finished wording of the earlier questions. Whoever changes how they print an
  // entry also changes which entries are taken for asked here.
  const isNamed = namedReader(suspicions.map(({ text }) => text));
  // Whoever leaves out most of a list's money has answered for it.
  const leftOut = new Set<RecordedDocument>(rows.leftOut?.entries);
  const settled = new Set(rows.settled.map(({ document }) => document));
  const ownShares = new Set(rows.ownShares);
  // Not narrowed to listed entries as in `twiceToldDoubts`; entries told again are sorted out by
  // `isAsked` instead.
  const before = writtenBefore(db, period, MONTHS_OF_PAYMENT);
  // `payrollIn` is asked in both directions: for the new entries beside the book, and for the book
  // with its earlier months beside the new entries. What pays an earlier payroll is then exempt
  // below.
  const ofEarlierPayrolls = new Set<RecordedDocument>(
    paidForEarlier(inBook, [...payrollIn(added, inBook)], payrollIn([...before, ...inBook], added)),
  );
  // The left out entries are added back so that the list's money is compared as a whole, while
  // `isAsked` reports them as answered. Without a `leftOut` the set is empty and only the new
  // entries count.
  return moneyBeside<RecordedDocument>({
    added: [...added, ...leftOut],
    inBook,
    before,
    cancelled: [...takenBackBefore(db, period, MONTHS_OF_PAYMENT), ...cancelled],
    // One true condition is enough to exempt an entry. Two of them need VAT: a sale with 0 VAT
    // stays open to the question even if the list may pay sales, one with 2000 in `vatMinor`
    // doesn't.
    isAsked: (entry) =>
      leftOut.has(entry) ||
      (entry.vatMinor !== 0 && settled.has(nameOfDocument(entry))) ||
      toldAgain.has(entry) ||
      isPayment(entry) ||
      ofEarlierPayrolls.has(entry) ||
      isNamed(entry) ||
      isKept(entry) ||
      isBesideMonthsWage(entry) ||
      isBesideWages(entry) ||
      isLeftOut(entry, ownShares) ||
      (rows.mayPaySales && entry.vatMinor !== 0 && SALES_KINDS.includes(entry.kind)),
    own: answers.own,
    others: answers.otherLists,
  });
}

/** The columns that its user may choose, whether he did so in this file, and which of them earlier months didn't have. */
interface ChosenColumns {
  columns: readonly MoneyColumn[];
  /**
   * All or nothing: with three columns, either all three headings are passed on as said or none.
   */
  areSaidNow: boolean;
  unknown: readonly string[];
  /** Whether a payroll's first month is told by its sums. */
  isPayrollTold: boolean;
}

/** As what the list was read, where its user hasn't confirmed that before. */
const readingAsked = (
  { asked: { rules }, rows }: BesideBook,
  { said }: Answers,
  { columns, areSaidNow, unknown, isPayrollTold }: ChosenColumns,
): Doubt[] =>
  plainDoubts(
    isPayrollTold
      ? []
      : readingDoubts(
          {
            reading: rows.reading,
            whole: rows.leftOut?.reading,
            kind: rules.defaultKind,
            isTaxed: rules.bookType !== 'basit_usul' && !rules.livesOfDues,
            asked: rows.questions.flatMap(({ headings }) => headings),
            choices: columns,
            unknown,
            said: areSaidNow ? columns.map(({ heading }) => heading) : [],
          },
          said.readings,
        ),
  ).map((doubt) => ({ ...doubt, isOfColumns: true }));

/** What its user has left out in earlier months and no question names: it would count unasked. */
function leftOutBefore({ added }: BesideBook, { said }: Answers, asked: readonly Doubt[]): Doubt[] {
  const isNamed = namedReader(asked.map(({ text }) => text));
  // An entry counts as asked by either of two signs, its printed name in a question's text or its
  // place among a question's rows, because a question may carry only one of them.
  const places = new Set(asked.flatMap(({ rows }) => rows));
  return whetherToTake(
    takenAgain(added, said.refused).filter((entry) => !isNamed(entry) && !isLeftOut(entry, places)),
    (some) =>
      `Önceki aylarda almadığınız ${some.length} kayıt bu dosyada yine var (toplam ${formatMoneyMinor(sumMinor(some.map(({ amountMinor }) => amountMinor)))}): ${namesOfAll(some)}. Nedeni sürüyorsa yine sayılmaz: başka bir listede de sayılan para iki kez sayılır, borç ya da özel para gelir ya da gider değildir.`,
  );
}

/** All that its user has to answer before the list counts; `ofColumns` is what is still asked of its columns. */
export function listDoubts(
  beside: BesideBook,
  taxed: TaxedBook,
  answers: Answers,
  ofColumns: readonly string[],
  chosen: ChosenColumns,
): { doubts: Doubt[]; ofOthers: ReturnType<typeof moneyBeside>; ofOtherYears: string[] } {
  const payments = paymentsIn(beside);
  // Keyed by place, so an entry is recognised as a payment even when another object stands for it.
  const paying = new Set(payments.map(placeOf));
  const isPayment = (entry: RecordedDocument) => paying.has(placeOf(entry));
  // `untold` is used twice: as plain questions among the suspicions, and unchanged as
  // `ofOtherYears` for the caller.
  const years = otherYearsAsked(beside, taxed);
  // Has to be complete before `otherMoney` runs, which reads these texts to avoid naming the same
  // entry again.
  const suspicions = [
    ...ownDoubts(beside, taxed, payments, ofColumns),
    ...years.ofDays,
    ...twiceToldDoubts(beside, taxed, answers, isPayment),
    ...beside.rows.unclear,
    ...years.paidSince,
    ...plainDoubts(years.untold),
  ];
  const ofOthers = otherMoney(beside, answers, suspicions, isPayment);
  // `leftOutBefore` gets this list and so stays silent on whatever it names. The questions on the
  // reading are not in it, as they concern columns and settle no single entry.
  const asked = [...otherListsDoubts(ofOthers), ...suspicions];
  return {
    doubts: [...readingAsked(beside, answers, chosen), ...asked, ...leftOutBefore(beside, answers, asked)],
    ofOthers,
    ofOtherYears: years.untold,
  };
}
