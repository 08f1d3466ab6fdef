import { type ColumnAnswer, listKey } from '#shared/analiz/defter/import/column-questions.ts';
import type { ConfirmedReading } from '#shared/analiz/defter/import/reading-question.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { saveWithHistory } from '../../../db/history/save.ts';
import { bookListAnswers } from '../../../db/schema/index.ts';
import { findListAnswers } from '../../../db/stores/analiz/books.ts';
import type { PickedList } from '../../../files/lists/picked-lists.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord } from '../../../router/guards.ts';

/** What was said of a list's columns when it came before. */
export function answersOf(
  { db }: HandlerContext,
  { companyId, sheets, given = sheets }: PickedList,
  sheetIndex: number,
  bookType: BookType,
) {
  // A sheet that was joined of others has their headings.
  const [place = sheetIndex] = sheets[sheetIndex]?.parts ?? [];
  const list = listKey(bookType, given[place]?.rows ?? []);
  const stored = findListAnswers(db, companyId, list);
  const answers: ColumnAnswer[] = stored ? JSON.parse(stored.answersJson) : [];
  const readings: ConfirmedReading[] = JSON.parse(stored?.readingsJson ?? '[]');
  return { list, stored, given: answers, readings };
}

export function rememberAnswers(
  ctx: HandlerContext,
  companyId: string,
  { list, stored }: ReturnType<typeof answersOf>,
  answers: readonly ColumnAnswer[],
  readings: readonly ConfirmedReading[],
): void {
  const [answersJson, readingsJson] = [JSON.stringify(answers), JSON.stringify(readings)];
  if (stored?.answersJson === answersJson && stored.readingsJson === readingsJson) return;
  const { id, version } = stored ?? {};
  const saved = saveWithHistory(
    bookListAnswers,
    { id, version, companyId, list, answersJson, readingsJson },
    ctx.repo,
  );
  auditRecord(ctx, {
    table: 'book_list_answers',
    id: saved.id,
    companyId,
    after: { list, answers, readings },
  });
}
