// Some incentives are only for employees added to the workplace's average; those places go to whoever gains most.
import { D, ZERO } from '../../money/decimal.ts';
import { type AdditionalBasis, AVERAGE_SCALE } from './catalog.ts';
import type { IncentiveOption } from './options.ts';

export interface Headcounts {
  baselineSixMonthAvgX100: number | null;
  baselinePriorYearAvgX100: number | null;
  insuredCount: number | null;
}

export interface Quota {
  basis: AdditionalBasis;
  baselineX100: number | null;
  insuredCount: number | null;
  /** None when it can't be computed. */
  slots: number | null;
  allocated: number;
  note: string;
}

export const averageX100ToText = (x100: number): string =>
  D(x100).div(AVERAGE_SCALE.value).toString().replace('.', ',');

export function slotsOf({ insuredCount, ...averages }: Headcounts, basis: AdditionalBasis): Quota {
  const [baselineX100, label] =
    basis === 'son6ay'
      ? [averages.baselineSixMonthAvgX100, 'son altı ayın ortalama sigortalı sayısı']
      : [averages.baselinePriorYearAvgX100, 'bir önceki yılın ortalama sigortalı sayısı'];
  const quota = { basis, baselineX100, insuredCount, allocated: 0 };
  if (baselineX100 === null || insuredCount === null)
    return {
      ...quota,
      slots: null,
      note: `İlave istihdam kontenjanı hesaplanamadı: işyerinde ${label} ve dönemin toplam sigortalı sayısı girilmeli.`,
    };
  const slots = Math.max(
    Math.floor((insuredCount * AVERAGE_SCALE.value - baselineX100) / AVERAGE_SCALE.value),
    0,
  );
  return {
    ...quota,
    slots,
    note: `Dönem sigortalı sayısı ${insuredCount}, ${label} ${averageX100ToText(baselineX100)}; ilave istihdam kontenjanı ${slots}.`,
  };
}

const totalOf = (option: IncentiveOption | undefined) => option?.total.value ?? ZERO;

/** Supports that are set off against the premium debt stand beside the choice. */
export const isChoosable = ({ group }: IncentiveOption): boolean =>
  group === 'puan' || group === 'alternatif';
const isCandidate = (option: IncentiveOption) => option.outcome === 'uygun' && isChoosable(option);

/** For each employee the one incentive to recommend, if any. The places given are counted in the quotas. */
export function chooseIncentives(
  staff: readonly (readonly IncentiveOption[])[],
  quotas: Readonly<Record<AdditionalBasis, Quota>>,
): (IncentiveOption | undefined)[] {
  const chosen = staff.map((options) =>
    options
      .filter((option) => isCandidate(option) && !option.needsSlot)
      .sort((a, b) => totalOf(b).comparedTo(totalOf(a)))
      .at(0),
  );
  const bids = staff.flatMap((options, index) =>
    options.flatMap((option) =>
      isCandidate(option) && option.needsSlot
        ? {
            index,
            option,
            quota: quotas[option.needsSlot],
            gain: totalOf(option).minus(totalOf(chosen[index])),
          }
        : [],
    ),
  );
  for (const { index, option, quota, gain } of bids.sort((a, b) => b.gain.comparedTo(a.gain))) {
    if (gain.lte(0) || chosen[index]?.needsSlot || quota.allocated >= (quota.slots ?? 0)) continue;
    chosen[index] = option;
    quota.allocated++;
  }
  return chosen;
}

/** An option for which no place can be had is not open to the employee after all. */
export function afterQuota(
  option: IncentiveOption,
  chosen: IncentiveOption | undefined,
  quotas: Readonly<Record<AdditionalBasis, Quota>>,
): IncentiveOption {
  if (option.outcome !== 'uygun' || !option.needsSlot || option.needsSlot === chosen?.needsSlot)
    return option;
  const { slots, allocated, note } = quotas[option.needsSlot];
  if (slots === null) return { ...option, outcome: 'bilgi-eksik', reasons: [note] };
  return allocated < slots
    ? option
    : { ...option, outcome: 'uygun-degil', reasons: [`İlave istihdam kontenjanında yer kalmadı. ${note}`] };
}
