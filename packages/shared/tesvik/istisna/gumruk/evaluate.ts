/*
 * Puts together the evaluation of a customs exemption file. The document check and the items come
 * first, because the stages need both and the next actions need the stages; taxes are judged from
 * the file data alone. Exchange rate dates and whether the file can be closed are decided here.
 */
import { lastWorkingDay } from '../../../dates/due-day.ts';
import { addDays } from '../../../dates/iso-date.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { documentCheck } from './document.ts';
import type { GumrukEvaluation } from './evaluation.ts';
import { declarationName, type GumrukFileData, type GumrukLineData } from './file-data.ts';
import { judgeItems } from './items.ts';
import { isUsedUp, nextActionsOf, stagesOf } from './stages.ts';
import { judgeTaxes } from './taxes.ts';

function fxNoteOf(line: GumrukLineData): string | null {
  const { currency, fxRate, fxDate, declarationDate } = line;
  if (!currency || currency === 'TRY') return null;
  const name = `Beyanname ${declarationName(line)}`;
  if (!fxRate) return `${name}: ${currency} için TL kuru girilmedi.`;
  if (!fxDate) return `${name}: ${currency} kurunun tarihi girilmedi.`;
  // On the declaration's day the bulletin of the working day before is in force (Gümrük Kanunu md. 30).
  const inForce = lastWorkingDay(addDays(declarationDate, -1));
  // Both ends count. For a declaration on Monday 2026-04-13 the rate in force is Friday's, so
  // dates from 2026-04-10 to 2026-04-13 pass.
  return fxDate >= inForce && fxDate <= declarationDate
    ? null
    : `${name}: kur tarihi ${formatDateTR(fxDate)}, beyanname tarihi ${formatDateTR(declarationDate)}; beyanname gününde yürürlükte olan kur ${formatDateTR(inForce)} bültenindedir.`;
}

/** Judges a file's active records as of a day. Nothing counts as exempt before its basis and document are sure. */
export function evaluateGumrukFile(data: GumrukFileData): GumrukEvaluation {
  const document = documentCheck(data);
  const { items, blockers, warnings, offPurpose } = judgeItems(data);
  const { validUntil } = data.document;
  // Worked out apart from the document's state, which reports missing details before it looks at
  // the term.
  const isExpired = validUntil !== null && validUntil < data.today;
  const stages = stagesOf(data, document, items);
  // Lines of one declaration can yield the same rate note, so the Set keeps each text once.
  return {
    stages,
    document,
    items,
    taxes: judgeTaxes(data),
    offPurpose,
    fxNotes: [...new Set(data.lines.flatMap((line) => fxNoteOf(line) ?? []))],
    warnings,
    blockers,
    nextActions: nextActionsOf(data, stages, document, items),
    canClose: !data.closed && !blockers.length && (isUsedUp(data, items) || isExpired),
  };
}
