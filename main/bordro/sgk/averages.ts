// The averages that a workplace's records hold, and since when.
import { z } from 'zod';
import { type AverageEntry, averageAt, withAverage } from '#shared/bordro/uygunluk/averages.ts';
import type { sgkIsyeriKaydet } from '#shared/contracts/bordro/sgk-kayitlar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { monthOf } from '#shared/dates/months.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { SgkWorkplaceRow } from '../../db/stores/bordro/sgk-staff.ts';
import { listHistoryOfTable } from '../../db/stores/history.ts';

const BASES = { son6ay: 'baselineSixMonthAvgX100', oncekiYil: 'baselinePriorYearAvgX100' } as const;
const BASIS_NAMES = ['son6ay', 'oncekiYil'] as const;

const entriesSchema = z.array(
  z.object({ basis: z.enum(BASIS_NAMES), month: z.string(), x100: z.int().nullable() }),
);
const versionSchema = z.object({
  baselineSixMonthAvgX100: z.int().nullish(),
  baselinePriorYearAvgX100: z.int().nullish(),
});
type Averages = Partial<Record<(typeof BASES)[keyof typeof BASES], number | null | undefined>>;

/** What is typed again as it stands was entered before. */
const entered = (entries: readonly AverageEntry[], typed: Averages, month: string): readonly AverageEntry[] =>
  BASIS_NAMES.reduce((held, basis) => {
    const x100 = typed[BASES[basis]] ?? null;
    return x100 === (averageAt(held, basis, month)?.x100 ?? null)
      ? held
      : withAverage(held, { basis, month, x100 });
  }, entries);

export function averagesOf(db: Db, { id, averagesJson }: SgkWorkplaceRow): readonly AverageEntry[] {
  const { data } = entriesSchema.safeParse(averagesJson && parseJson(averagesJson));
  if (data) return data;
  // A workplace of before the averages had their months: its versions tell them.
  return listHistoryOfTable(db, 'sgk_workplaces', [id]).reduce<readonly AverageEntry[]>(
    (entries, { payloadJson, changedAt }) =>
      entered(
        entries,
        versionSchema.safeParse(parseJson(payloadJson)).data ?? {},
        monthOf(localDateIso(new Date(changedAt))),
      ),
    [],
  );
}

/** Those of this month, as the workplace's record shows them. */
export const standingAverages = (entries: readonly AverageEntry[], month: string) => ({
  baselineSixMonthAvgX100: averageAt(entries, 'son6ay', month)?.x100 ?? null,
  baselinePriorYearAvgX100: averageAt(entries, 'oncekiYil', month)?.x100 ?? null,
});

/** With what was typed: this month's averages, or those of an earlier month that are put right. */
export function typedAverages(
  entries: readonly AverageEntry[],
  { averagesMonth, ...typed }: InputOf<typeof sgkIsyeriKaydet>,
  month: string,
): readonly AverageEntry[] {
  if (!averagesMonth) return entered(entries, typed, month);
  return BASIS_NAMES.reduce((held, basis) => {
    const x100 = typed[BASES[basis]];
    return x100 === null ? held : withAverage(held, { basis, month: averagesMonth, x100 });
  }, entries);
}
