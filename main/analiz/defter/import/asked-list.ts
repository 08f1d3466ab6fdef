// The sheet of the user's file and how he wants it read.

import { withAgreedTotals } from '#shared/analiz/defter/import/headings/agreed-totals.ts';
import {
  detectBookImportLayout,
  validateBookImportMapping,
} from '#shared/analiz/defter/import/headings/layout.ts';
import { type SaidColumn, withoutUncounted } from '#shared/analiz/defter/import/headings/said-columns.ts';
import type { defterOnizle } from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { isEmptyRow, type Row, type SheetData } from '#shared/sheets/sheet.ts';
import { OF_ONE_PERSON, WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import type { PickedList, PickedLists } from '../../../files/lists/picked-lists.ts';
import { requireSheet } from '../../../files/lists/read-list.ts';
import { type HandlerContext, todayOf } from '../../../router/context.ts';
import { requireBookContext } from '../book-context.ts';

/**
 * Derived from what askedOf returns, so a field added there reaches besideBook without a second
 * declaration.
 */
export type Asked = ReturnType<typeof askedOf>;

/** The file's own sheets of which one that is read was made. */
export const ownSheetsOf = ({ sheets, given = [] }: PickedList, sheetIndex: number): SheetData[] =>
  (sheets[sheetIndex]?.parts ?? [sheetIndex]).flatMap((part) => given[part] ?? []);

/** Its rows as they stand in the file, of several sheets one below the other; none where a reader has arranged them anew. */
export function ownRowsOf(
  { sheets, given = [] }: PickedList,
  sheetIndex: number,
  said: readonly SaidColumn[] = [],
): readonly Row[] | undefined {
  const sheet = sheets[sheetIndex];
  // Undefined where the file has no sheet at that index. Columns are left out according to what
  // was said before the totals are agreed.
  const ownOf = (at: number) => given[at] && withAgreedTotals(withoutUncounted(given[at], said)).rows;
  if (!sheet?.parts) return ownOf(sheetIndex);
  // The first part keeps all its rows, a later one only the filled rows below its headings; where
  // no headings are found, -1 lets every filled row through. Parts of 10 and 8 rows, the second
  // with headings at index 2 and one empty row after them, give 10 + 4 = 14. Rows are matched by
  // index, so a part whose own rows differ in number gives none.
  const joined = sheet.parts.flatMap((part, place) => {
    const rows = sheets[part]?.rows ?? [];
    const headerRow = detectBookImportLayout(rows)?.headerRow ?? -1;
    const isJoined = (at: number) => !place || (at > headerRow && !isEmptyRow(rows[at] ?? []));
    const own = ownOf(part);
    return own?.length === rows.length ? own.filter((_, at) => isJoined(at)) : [];
  });
  // Callers may pair these rows with the sheet's by index, so a differing count, 14 against 15,
  // gives undefined instead of shifted rows.
  return joined.length === sheet.rows.length ? joined : undefined;
}

/** The sheet of the user's file and how he wants it read. */
export function askedOf(sessions: PickedLists, input: InputOf<typeof defterOnizle>, ctx: HandlerContext) {
  const { companyId, periodId, token, sheetIndex, headerRow, mapping, defaultKind } = input;
  const { company, period } = requireBookContext(ctx, companyId, periodId);
  // The token is looked up together with the company, the period and the current user.
  const session = sessions.requireSession(token, { companyId, periodId, userId: ctx.requireUser().id });
  const sheet = requireSheet(session, sheetIndex);
  // Errors are handed back, not thrown, and rules carries the mapping either way: a caller has to
  // look at mappingErrors first.
  const mappingErrors = validateBookImportMapping(mapping, defaultKind);
  const { startDate, endDate } = period;
  const { bookType, companyType } = company;
  const livesOfDues = WITHOUT_PARTNERS.includes(companyType);
  // The title is null for company types without partners, otherwise the company's name.
  const rules = {
    headerRow,
    mapping,
    defaultKind,
    bookType,
    livesOfDues,
    ownsItsPlace: companyType === 'APARTMAN',
    naceCode: company.naceCode,
    isOfOnePerson: OF_ONE_PERSON.includes(companyType),
    ownedTitle: livesOfDues ? null : company.name,
    startDate,
    endDate,
    today: todayOf(ctx),
  };
  // The index goes along with the sheet because besideBook needs it to find the sheet's parts and
  // earlier answers.
  return { session, sheet, sheetIndex, company, period, mappingErrors, rules };
}
