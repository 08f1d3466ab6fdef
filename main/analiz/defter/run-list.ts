/*
 * Turns stored analysis runs into list rows and tells whether a kept summary still agrees with
 * today's figures. A run's details lie in one JSON column, read through a schema that has a
 * fallback at each level, so a damaged column costs the details and not the row. The comparison
 * reads the same column without that schema and looks at figures alone.
 */
import { z } from 'zod';
import { BOOK_SPAN_LABELS, BOOK_SPANS } from '#shared/analiz/defter/spans.ts';
import type { BookRunDto } from '#shared/contracts/analiz/defter.ts';
import { missing } from '#shared/money/figure.ts';
import { BOOK_TYPE_CODES } from '#shared/sirket/companies/book-types.ts';
import { figureDtoSchema, toFigureDto } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { getAnalysisRun, listBookRuns, type RunOfPeriod } from '../../db/stores/analiz/analysis-runs.ts';
import { userNames } from '../../db/stores/users/users.ts';

/**
 * Built once and shared by the runs whose profit can't be read; its text reaches the user as the
 * profit's note.
 */
const UNREADABLE_PROFIT = toFigureDto(missing('Çalıştırmanın kâr bilgisi okunamadı.', [], [], 'para'));

const UNREADABLE = { entryCount: 0, profit: UNREADABLE_PROFIT, spanLabel: BOOK_SPAN_LABELS.yil };

/** What a stored run tells in a list; whatever can't be read of it doesn't hide the run. */
const storedRunSchema = z
  .object({
    bookType: z.enum(BOOK_TYPE_CODES).catch('isletme'),
    span: z.enum(BOOK_SPANS).catch('yil'),
    summary: z
      .object({
        entryCount: z.int().catch(0),
        profit: figureDtoSchema.catch(UNREADABLE_PROFIT),
        spanLabel: z.string().catch(BOOK_SPAN_LABELS.yil),
      })
      .catch(UNREADABLE),
  })
  .catch({ bookType: 'isletme', span: 'yil', summary: UNREADABLE });

/**
 * The row's own columns are spread last, so they win over a key of the same name in the JSON. An
 * empty period label falls back to the label the period has now, and a starter who is null or has
 * no known name gives null.
 */
export function toBookRunDto({ run, period }: RunOfPeriod, names: ReadonlyMap<string, string>): BookRunDto {
  const { summary, ...result } = storedRunSchema.parse(parseJson(run.resultJson ?? ''));
  return {
    ...result,
    ...summary,
    id: run.id,
    companyId: run.companyId,
    periodId: run.periodId,
    periodLabel: run.periodLabel || period.label,
    runNo: run.runNo,
    engineVersion: run.engineVersion,
    startedAt: run.startedAt,
    startedByName: (run.startedBy && names.get(run.startedBy)) ?? null,
    archived: run.archivedAt !== null,
  };
}

type Figures = ReadonlyMap<string, string>;

/** Every figure of a summary by its place, and whether it was exact. */
function figuresOf(value: unknown, path = ''): Figures {
  // A plain field such as entryCount yields nothing. { profit: { value: '80000', status: 'kesin' }
  // } yields '.profit' → '80000 kesin', so a change of status alone counts as a difference.
  if (typeof value !== 'object' || value === null) return new Map();
  if ('value' in value && 'status' in value) return new Map([[path, `${value.value} ${value.status}`]]);
  return new Map(Object.entries(value).flatMap(([name, field]) => [...figuresOf(field, `${path}.${name}`)]));
}

/** Whether a kept summary has other figures than the same one has today. */
export function isOutdatedRun(db: Db, runId: string, today: unknown): boolean {
  const stored = parseJson(getAnalysisRun(db, runId)?.resultJson ?? '');
  const now = figuresOf(today);
  const then = typeof stored === 'object' && stored !== null && 'summary' in stored ? stored.summary : null;
  // Walks the stored places only: a figure that is new today doesn't outdate a run, while one that
  // is gone today does. A run without readable figures compares as not outdated.
  return [...figuresOf(then)].some(([place, figure]) => now.get(place) !== figure);
}

export function listRunsOfPeriod(db: Db, companyId: string, periodId: string): BookRunDto[] {
  const names = userNames(db);
  return listBookRuns(db, companyId, periodId).map((row) => toBookRunDto(row, names));
}
