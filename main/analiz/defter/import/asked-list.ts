// The sheet of the user's file and how he wants it read.

import { validateBookImportMapping } from '#shared/analiz/defter/import/headings/layout.ts';
import type { defterOnizle } from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import type { SheetData } from '#shared/sheets/sheet.ts';
import { OF_ONE_PERSON, WITHOUT_PARTNERS } from '#shared/sirket/companies/company-types.ts';
import type { PickedList, PickedLists } from '../../../files/lists/picked-lists.ts';
import { requireSheet } from '../../../files/lists/read-list.ts';
import { type HandlerContext, todayOf } from '../../../router/context.ts';
import { requireBookContext } from '../book-context.ts';

export type Asked = ReturnType<typeof askedOf>;

/** The file's own sheets of which one that is read was made. */
export const ownSheetsOf = ({ sheets, given = [] }: PickedList, sheetIndex: number): SheetData[] =>
  (sheets[sheetIndex]?.parts ?? [sheetIndex]).flatMap((part) => given[part] ?? []);

/** The sheet of the user's file and how he wants it read. */
export function askedOf(sessions: PickedLists, input: InputOf<typeof defterOnizle>, ctx: HandlerContext) {
  const { companyId, periodId, token, sheetIndex, headerRow, mapping, defaultKind } = input;
  const { company, period } = requireBookContext(ctx, companyId, periodId);
  const session = sessions.requireSession(token, { companyId, periodId, userId: ctx.requireUser().id });
  const sheet = requireSheet(session, sheetIndex);
  const mappingErrors = validateBookImportMapping(mapping, defaultKind);
  const { startDate, endDate } = period;
  const { bookType, companyType } = company;
  const livesOfDues = WITHOUT_PARTNERS.includes(companyType);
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
  return { session, sheet, sheetIndex, company, period, mappingErrors, rules };
}
