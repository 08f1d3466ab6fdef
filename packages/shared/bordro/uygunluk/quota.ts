// Some incentives are only for employees added to the workplace's average; those places go to whoever gains most.
import { D, ZERO } from '../../money/decimal.ts';
import { formatMonth } from '../../text/dates.ts';
import { type AverageEntry, averageAt } from './averages.ts';
import { type AdditionalBasis, AVERAGE_SCALE } from './catalog.ts';
import type { IncentiveOption } from './options.ts';

export interface Headcounts {
  averages: readonly AverageEntry[];
  insuredCount: number | null;
}

/** The places above one average. */
export interface Quota {
  basis: AdditionalBasis;
  baselineX100: number | null;
  insuredCount: number | null;
  /** None when it can't be computed. */
  slots: number | null;
  /** To whom was measured by this average or a higher one. */
  allocated: number;
  note: string;
}

export const averageX100ToText = (x100: number): string =>
  D(x100).div(AVERAGE_SCALE.value).toString().replace('.', ',');

const BASIS_LABELS: Readonly<Record<AdditionalBasis, string>> = {
  son6ay: 'son altı ayın ortalama sigortalı sayısı',
  oncekiYil: 'bir önceki yılın ortalama sigortalı sayısı',
};

function slotsOf({ insuredCount, averages }: Headcounts, basis: AdditionalBasis, hiredIn: string): Quota {
  const average = averageAt(averages, basis, hiredIn);
  const label = BASIS_LABELS[basis];
  const quota = { basis, baselineX100: average?.x100 ?? null, insuredCount, allocated: 0 };
  if (!average || insuredCount === null)
    return {
      ...quota,
      slots: null,
      note: `İlave istihdam kontenjanı hesaplanamadı: işyerinde ${basis === 'oncekiYil' ? `${hiredIn.slice(0, 4)} yılında işe girenler için ` : ''}${label} ve dönemin toplam sigortalı sayısı girilmeli.`,
    };
  const { value: scale } = AVERAGE_SCALE;
  const slots = Math.max(Math.floor((insuredCount * scale - average.x100) / scale), 0);
  return {
    ...quota,
    slots,
    note: `Dönem sigortalı sayısı ${insuredCount}, ${formatMonth(average.month)} itibarıyla ${label} ${averageX100ToText(average.x100)}; ilave istihdam kontenjanı ${slots}.`,
  };
}

/** A workplace's places in a month, each average's once. */
export class Places {
  readonly #headcounts: Headcounts;
  readonly #quotas: Quota[] = [];

  constructor(headcounts: Headcounts) {
    this.#headcounts = headcounts;
  }

  /** Those above the average by which somebody hired in the month is measured. */
  above(basis: AdditionalBasis, hiredIn: string): Quota {
    const quota = slotsOf(this.#headcounts, basis, hiredIn);
    const known = this.#quotas.find(
      (one) => one.basis === basis && one.baselineX100 === quota.baselineX100 && one.note === quota.note,
    );
    if (!known) this.#quotas.push(quota);
    return known ?? quota;
  }

  /** Whoever was added to a higher average is above the lower ones, too, and takes a place of theirs. */
  #below({ basis, baselineX100 }: Quota): Quota[] {
    return this.#quotas.filter(
      (one) => one.basis === basis && one.baselineX100 !== null && one.baselineX100 <= (baselineX100 ?? -1),
    );
  }

  isFree(quota: Quota): boolean {
    const below = this.#below(quota);
    return below.length > 0 && below.every(({ slots, allocated }) => allocated < (slots ?? 0));
  }

  take(quota: Quota): void {
    for (const one of this.#below(quota)) one.allocated++;
  }

  quotas(): readonly Quota[] {
    return this.#quotas;
  }
}

const totalOf = (option: IncentiveOption | undefined) => option?.total.value ?? ZERO;

/** Supports that are set off against the premium debt stand beside the choice. */
export const isChoosable = ({ group }: IncentiveOption): boolean =>
  group === 'puan' || group === 'alternatif';
const isCandidate = (option: IncentiveOption) => option.outcome === 'uygun' && isChoosable(option);

export interface Claimant {
  options: readonly IncentiveOption[];
  quotaOf(basis: AdditionalBasis): Quota;
}

/** For each employee the one incentive to recommend, if any. */
export function chooseIncentives(
  staff: readonly Claimant[],
  places: Places,
): (IncentiveOption | undefined)[] {
  const chosen = staff.map(({ options }) =>
    options
      .filter((option) => isCandidate(option) && !option.needsSlot)
      .sort((a, b) => totalOf(b).comparedTo(totalOf(a)))
      .at(0),
  );
  const bids = staff.flatMap(({ options, quotaOf }, index) =>
    options.flatMap((option) =>
      isCandidate(option) && option.needsSlot
        ? {
            index,
            option,
            quota: quotaOf(option.needsSlot),
            gain: totalOf(option).minus(totalOf(chosen[index])),
          }
        : [],
    ),
  );
  for (const { index, option, quota, gain } of bids.sort((a, b) => b.gain.comparedTo(a.gain))) {
    if (gain.lte(0) || chosen[index]?.needsSlot || !places.isFree(quota)) continue;
    chosen[index] = option;
    places.take(quota);
  }
  return chosen;
}

/** An option for which no place can be had is not open to the employee after all. */
export function afterQuota(
  option: IncentiveOption,
  chosen: IncentiveOption | undefined,
  { quotaOf }: Claimant,
  places: Places,
): IncentiveOption {
  if (option.outcome !== 'uygun' || !option.needsSlot || option.needsSlot === chosen?.needsSlot)
    return option;
  const quota = quotaOf(option.needsSlot);
  if (quota.slots === null) return { ...option, outcome: 'bilgi-eksik', reasons: [quota.note] };
  return places.isFree(quota)
    ? option
    : {
        ...option,
        outcome: 'uygun-degil',
        reasons: [`İlave istihdam kontenjanında yer kalmadı. ${quota.note}`],
      };
}
