import type { RefusedName } from '#shared/analiz/defter/import/book/left-out-before.ts';
import type { DaysProceeds } from '#shared/analiz/defter/import/book/left-out-proceeds.ts';
import {
  type FormerList,
  filesOfMonths,
  hasMonthOf,
  type OtherMoney,
} from '#shared/analiz/defter/import/book/other-lists.ts';
import type { SettledDocument } from '#shared/analiz/defter/import/book/paid-invoices.ts';
import type { ToldVat } from '#shared/analiz/defter/import/book/vat-told-before.ts';
import { type ListChoice, wordsOfFile } from '#shared/analiz/defter/import/headings/chosen-columns.ts';
import { type ColumnAnswer, listKey } from '#shared/analiz/defter/import/headings/column-questions.ts';
import { grownFrom } from '#shared/analiz/defter/import/outcome/grown-lists.ts';
import type { ConfirmedReading } from '#shared/analiz/defter/import/outcome/reading-question.ts';
import { withoutLoaded } from '#shared/analiz/defter/import/sheets/unread-sheets.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import type { Db } from '../../../db/connection.ts';
import { saveWithHistory } from '../../../db/history/save.ts';
import { bookListAnswers } from '../../../db/schema/index.ts';
import { type BookListAnswersRow, hasEntriesOf, listAnswersOf } from '../../../db/stores/analiz/books.ts';
import type { PickedList } from '../../../files/lists/picked-lists.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord } from '../../../router/guards.ts';

/** What a company's user has said of a list. */
interface Said {
  answers: readonly ColumnAnswer[];
  readings: readonly ConfirmedReading[];
  months: readonly string[];
  others: readonly OtherMoney[];
  moved: readonly string[];
  refused: readonly RefusedName[];
  paid: readonly SettledDocument[];
  proceeds: readonly DaysProceeds[];
  choice: ListChoice | null;
}

function saidOf(stored: BookListAnswersRow | undefined): Said {
  const answers: ColumnAnswer[] = JSON.parse(stored?.answersJson ?? '[]');
  const readings: ConfirmedReading[] = JSON.parse(stored?.readingsJson ?? '[]');
  const months: string[] = JSON.parse(stored?.monthsJson ?? '[]');
  const others: OtherMoney[] = JSON.parse(stored?.othersJson ?? '[]');
  const moved: string[] = JSON.parse(stored?.movedJson ?? '[]');
  const refused: RefusedName[] = JSON.parse(stored?.refusedJson ?? '[]');
  const paid: SettledDocument[] = JSON.parse(stored?.paidJson ?? '[]');
  const proceeds: DaysProceeds[] = JSON.parse(stored?.proceedsJson ?? '[]');
  const choice: ListChoice | null = JSON.parse(stored?.choiceJson ?? 'null');
  return { answers, readings, months, others, moved, refused, paid, proceeds, choice };
}

const formerList = (stored: BookListAnswersRow): FormerList & Said => ({ id: stored.id, ...saidOf(stored) });

/** All lists of a company that came. */
export const formerLists = (db: Db, companyId: string) => listAnswersOf(db, companyId).map(formerList);

/** The premiums that lists have told and their user has left out, and whether one of those lists tells a month. */
export function premiumsLeftOut(lists: readonly Pick<Said, 'refused' | 'months'>[]) {
  const paying = lists.filter(({ refused }) => refused.some(({ late }) => late));
  return {
    premiums: paying.flatMap(({ refused }) => refused.flatMap(({ late }) => late ?? [])),
    isShown: (month: string) => paying.some(({ months }) => hasMonthOf(months, month)),
  };
}

/** What a company's lists have told of the VAT in their amounts, under the name of a file. */
export const toldVats = ({ db }: HandlerContext, companyId: string, fileName: string): ToldVat[] =>
  listAnswersOf(db, companyId).flatMap((stored) => {
    const { choice } = saidOf(stored);
    // Sales and purchases may have the same headings, and other rates.
    return (choice?.fileWords === wordsOfFile(fileName) && choice.toldVat) || [];
  });

/** Who takes back all that a list brought may have seen that it was read wrongly: nothing of its columns is confirmed then. */
function saidStill(db: Db, companyId: string, said: Said): Said {
  const files = filesOfMonths(said.months);
  return !files.length || hasEntriesOf(db, companyId, files) ? said : { ...said, answers: [], readings: [] };
}

/** What still holds of a list that has gained or lost columns since. */
function saidOfGrown({ answers, readings, refused, choice }: Said): Said {
  return {
    ...saidOf(undefined),
    answers,
    readings,
    refused,
    choice: choice && { columns: null, kind: choice.kind, fileWords: choice.fileWords, sha256: '' },
  };
}

/** What was said of a list when it came before, and the company's other lists. */
export function answersOf(
  { db }: HandlerContext,
  { companyId, sheets, given = sheets }: Pick<PickedList, 'companyId' | 'sheets' | 'given'>,
  sheetIndex: number,
  bookType: BookType,
) {
  // A sheet that was joined of others has their headings.
  const [place = sheetIndex] = sheets[sheetIndex]?.parts ?? [];
  const rows = given[place]?.rows ?? [];
  const list = listKey(bookType, rows);
  const lists = listAnswersOf(db, companyId);
  const stored = lists.find((one) => one.list === list);
  const stillSaid = (one: BookListAnswersRow | undefined) => saidStill(db, companyId, saidOf(one));
  const former = stored
    ? undefined
    : grownFrom(
        list,
        rows,
        lists.map((one) => ({ ...one, readings: saidOf(one).readings })),
      );
  return {
    list,
    stored,
    own: stored && formerList(stored),
    said: former ? saidOfGrown(stillSaid(former)) : stillSaid(stored),
    otherLists: lists.filter((one) => one !== stored).map(formerList),
  };
}

export function rememberAnswers(
  ctx: HandlerContext,
  companyId: string,
  { list, stored, said: before }: Pick<ReturnType<typeof answersOf>, 'list' | 'stored' | 'said'>,
  said: Said,
): void {
  if (stored && JSON.stringify(said) === JSON.stringify(before)) return;
  const saved = saveWithHistory(
    bookListAnswers,
    {
      id: stored?.id,
      version: stored?.version,
      companyId,
      list,
      answersJson: JSON.stringify(said.answers),
      readingsJson: JSON.stringify(said.readings),
      monthsJson: JSON.stringify(said.months),
      othersJson: JSON.stringify(said.others),
      movedJson: JSON.stringify(said.moved),
      refusedJson: JSON.stringify(said.refused),
      paidJson: JSON.stringify(said.paid),
      proceedsJson: JSON.stringify(said.proceeds),
      choiceJson: JSON.stringify(said.choice),
    },
    ctx.repo,
  );
  auditRecord(ctx, { table: 'book_list_answers', id: saved.id, companyId, after: { list, ...said } });
}

/** What other lists of a company were told of a workbook's sheets that are loaded now. */
export function forgetLeftOut(
  ctx: HandlerContext,
  companyId: string,
  list: string,
  loaded: readonly string[],
): void {
  for (const stored of listAnswersOf(ctx.db, companyId)) {
    const said = saidOf(stored);
    if (stored.list !== list)
      rememberAnswers(
        ctx,
        companyId,
        { list: stored.list, stored, said },
        { ...said, answers: withoutLoaded(said.answers, loaded) },
      );
  }
}
