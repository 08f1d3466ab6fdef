// How much of the work outside the centre or zone counts.
import { type Decimal, decimalText, HUNDRED, ONE, ZERO } from '../../money/decimal.ts';
import type { SourceRef } from '../../money/source-ref.ts';
import type { ParameterReader } from '../../parametre/reader.ts';
import { parameterDecimal } from '../../parametre/versions.ts';
import { ARGE_CODES } from './parameters.ts';
import { ARGE_PATHWAYS, type ArgePathway } from './records.ts';
import type { MonthlyTime } from './time.ts';

const CODES = ARGE_CODES.remote;

export const REMOTE_SOURCES = ['karar', 'kanuni', 'yok'] as const;
/**
 * The ratio is null only with the source yok, and then no ledger source is cited.
 */
export interface GroupRatio {
  ratio: Decimal | null;
  source: (typeof REMOTE_SOURCES)[number];
  sources: SourceRef[];
  note: string;
}

/**
 * Takes the decision's ratio if one is in force on the date, else the statute's, else none. A
 * ratio of zero is still an object and so passes the tests: a decision of zero isn't replaced by
 * the statute.
 */
function groupRatio(reader: ParameterReader, date: string, label: string, code: string): GroupRatio {
  const year = date.slice(0, 4);
  // The ledger is asked in turn, so that a missing decision isn't reported while the statute answers for it.
  const inForce = (asked: string) => reader.versionsBetween(asked, date, date).length > 0;
  const read = (asked: string) => (inForce(asked) ? reader.decimal(asked, date) : null);
  const decided = read(code);
  if (decided)
    return {
      ratio: decided,
      source: 'karar',
      sources: [reader.source(code, date)],
      note: `${label}: ${year} yılı Cumhurbaşkanı Kararı oranı uygulandı.`,
    };
  // Read without asking inForce first, since nothing is left to fall back on.
  const statutory = reader.decimal(CODES.statutory, date);
  if (statutory)
    return {
      ratio: statutory,
      source: 'kanuni',
      sources: [reader.source(CODES.statutory, date)],
      note: `${label}: ${year} dönemi için yürürlükte bir Cumhurbaşkanı Kararı oranı kayıtlı olmadığından kanundaki oran uygulandı; önceki yılın karar oranı uzatılmadı.`,
    };
  return {
    ratio: null,
    source: 'yok',
    sources: [],
    note: `${label}: Bu dönem için ne Cumhurbaşkanı Kararı oranı ne de kanuni oran Parametreler defterinde var; uzaktan çalışma süresi doğrulanamadı.`,
  };
}

export interface RemoteRatios {
  period: string;
  informatics: GroupRatio;
  other: GroupRatio;
}

/**
 * The month's first day decides for the whole month: for 2024-03 the ledger is read on 2024-03-01,
 * so a ratio that starts on the 15th has no effect before April.
 */
export function resolveRemoteRatios(reader: ParameterReader, period: string): RemoteRatios {
  const date = `${period}-01`;
  return {
    period,
    informatics: groupRatio(reader, date, 'Bilişim personeli', CODES.informatics),
    other: groupRatio(reader, date, 'Diğer personel', CODES.other),
  };
}

export const REMOTE_GROUPS = ['bilisim', 'diger', 'bilinmiyor'] as const;
type RemoteGroupKey = (typeof REMOTE_GROUPS)[number];
/**
 * The allowed minutes are null without a ratio and may exceed the remote ones; the covered minutes
 * never exceed the remote ones.
 */
export interface RemoteGroup {
  pathway: ArgePathway;
  group: RemoteGroupKey;
  insideMinutes: Decimal;
  remoteMinutes: Decimal;
  allowedRemoteMinutes: Decimal | null;
  coveredRemoteMinutes: Decimal;
  ratio: Decimal | null;
}

interface RemoteWorker {
  key: string;
  pathway: ArgePathway;
  informatics: boolean | null;
  time: MonthlyTime;
}

/**
 * Null is tested first, as it would otherwise pass for false and bring the ratio of diger to
 * somebody whose group isn't known.
 */
const groupOf = ({ informatics }: RemoteWorker): RemoteGroupKey => {
  if (informatics === null) return 'bilinmiyor';
  return informatics ? 'bilisim' : 'diger';
};

/** Remote time may be at most this share of itself and the time inside. */
const allowedRemote = (ratio: Decimal, inside: Decimal, remote: Decimal): Decimal =>
  ratio.gte(ONE) ? remote : ratio.times(inside).div(ONE.minus(ratio));

const sumOf = (members: readonly RemoteWorker[], field: 'covered' | 'remoteCandidate') =>
  members.reduce((sum, { time }) => sum.plus(time[field]), ZERO);

const warned = (time: MonthlyTime, message: string): MonthlyTime['issues'] => [
  ...time.issues,
  { severity: 'uyari', date: null, message },
];

/**
 * A group shares its limit: the time that one spends inside makes room for what another does outside. Each law measures
 * only the staff of its own zones or centres.
 */
export function applyRemoteCap(people: readonly RemoteWorker[], resolution: RemoteRatios) {
  // Nobody in bilinmiyor gets a ratio, even when both others are known, so their remote time ends
  // up unverified.
  const ratios = {
    bilisim: resolution.informatics.ratio,
    diger: resolution.other.ratio,
    bilinmiyor: null,
  };
  // Keys must be unique among the people: a repeated one would keep only its last result, though
  // both times enter the group's sums.
  const times = new Map<string, MonthlyTime>();
  const groups: RemoteGroup[] = [];
  const all = ARGE_PATHWAYS.flatMap((pathway) => REMOTE_GROUPS.map((group) => ({ pathway, group })));
  for (const { pathway, group } of all) {
    const members = people.filter((person) => person.pathway === pathway && groupOf(person) === group);
    if (!members.length) continue;
    const ratio = ratios[group];
    // Both sums are needed before anybody is capped, because each share depends on the group's
    // total. The time inside includes days off that count.
    const [inside, remote] = [sumOf(members, 'covered'), sumOf(members, 'remoteCandidate')];
    // The limit solves r = ratio × (inside + r) for r. With a ratio of 0.2 and 4800 minutes inside
    // it is 0.2 × 4800 / 0.8 = 1200, which is 20 % of 6000. From a ratio of one upwards all remote
    // time fits, and the division by zero is avoided.
    const allowed = ratio && allowedRemote(ratio, inside, remote);
    // The smaller of limit and remote time: with 2000 remote minutes and a limit of 1200, 1200 are
    // covered. Without a ratio nothing is.
    const covered = allowed ? (allowed.lt(remote) ? allowed : remote) : ZERO;
    groups.push({
      pathway,
      group,
      insideMinutes: inside,
      remoteMinutes: remote,
      allowedRemoteMinutes: allowed,
      coveredRemoteMinutes: covered,
      ratio,
    });
    for (const { key, time } of members) times.set(key, cappedTime(time, group, ratio, covered, remote));
  }
  return { people: times, groups };
}

/**
 * Splits one person's remote time in the proportion in which the group's was covered, and returns
 * a copy, leaving the given time as it was.
 */
function cappedTime(
  time: MonthlyTime,
  group: RemoteGroupKey,
  ratio: Decimal | null,
  covered: Decimal,
  remote: Decimal,
): MonthlyTime {
  const candidate = time.remoteCandidate;
  // Whoever has no remote time gets no warning, and a group without any never reaches the division
  // by its remote total below.
  if (candidate.lte(0)) return time;
  // The minutes move to the unverified ones and remoteCovered stays zero, so coverageRatio counts
  // them in its upper bound but not in its lower one.
  if (!ratio)
    return {
      ...time,
      unverified: time.unverified.plus(candidate),
      issues: warned(
        time,
        group === 'bilinmiyor'
          ? 'Bilişim personeli olup olmadığı (Bakanlık belirlemesi) kayıtlı olmadığından uzaktan çalışma süresi doğrulanamadı.'
          : 'Uzaktan çalışma oranı bulunamadığından süre doğrulanamadı.',
      ),
    };
  // Multiplied first: the quotient alone would leave a trace of its last digit in every share.
  const remoteCovered = candidate.times(covered).div(remote);
  // Taken as the remainder, so that both parts add up to the candidate. Of 500 minutes in a group
  // with 1200 of 2000 covered, 300 count and 200 are excess, which coverageRatio still keeps in
  // its denominator.
  const remoteExcess = candidate.minus(remoteCovered);
  return {
    ...time,
    remoteCovered,
    remoteExcess,
    issues: remoteExcess.gt(0)
      ? warned(
          time,
          `Uzaktan çalışma süresinin bir kısmı oran sınırını aştığı için teşvike alınmadı (grup sınırı: ${decimalText(ratio.times(HUNDRED))} %).`,
        )
      : time.issues,
  };
}

/**
 * Unlike REMOTE_GROUPS it has no bilinmiyor, for which the ledger holds no ratio, but has the
 * statutory one, which stands in for either decision.
 */
export const REMOTE_VERSION_GROUPS = ['bilisim', 'diger', 'kanuni'] as const;

/** Every ratio of the ledger that held at some time between the two days. */
export const remoteDecisionVersions = (reader: ParameterReader, from: string, to: string) =>
  (
    [
      ['bilisim', CODES.informatics],
      ['diger', CODES.other],
      ['kanuni', CODES.statutory],
    ] as const
  ).flatMap(([group, code]) =>
    reader.versionsBetween(code, from, to).map((version) => ({
      code,
      group,
      ratio: decimalText(parameterDecimal(version)) ?? version.value,
      validFrom: version.validFrom,
      validTo: version.validTo ?? null,
      basis: version.basis ?? null,
    })),
  );
