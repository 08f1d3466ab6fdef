/*
 * Works out what each trade support file has used and has left, assesses projects under
 * international programmes, and adds amounts up by currency. computeTradeSupports() indexes files
 * and uses by id, then adds to a file's own uses those that carriedInto() finds along its chain of
 * earlier files; stateOf() grades the total. Where a link of that chain is unverified, the earlier
 * use is assumed to count and the other outcome is given as an upper bound. assessIntl() and
 * sumByCurrency() work independently of this and of each other.
 */
import type { Doubted } from '../../data/repeated.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatTRY, readDecimal } from '../../text/display.ts';
import { compareText } from '../../text/folding.ts';
import { type GirisIssue, issuesOf } from '../girisim/issue.ts';
import { GIRIS_YAKLASAN_GUN, girisDayDiff } from '../girisim/parameters.ts';
import {
  type CarryDecision,
  IHRAC_PROGRAM_LABELS,
  type IntlProgram,
  type IntlRole,
  type IntlStatus,
  type NationalStatus,
  type TradeRegime,
  type TradeScheme,
} from './values.ts';

export interface SupportInput {
  id: string;
  label: string;
  scheme: TradeScheme;
  regime: TradeRegime;
  startOn: string | null;
  endOn: string | null;
  /**
   * Null means that nobody has entered a limit; zero is a real limit, which the first use exceeds.
   */
  limitMinor: number | null;
  limitBasis: string | null;
  previousSupportId: string | null;
  /**
   * Stands on the later file and says whether the use of the file before it counts here. It
   * governs the link backwards, not what a following file takes over.
   */
  carryDecision: CarryDecision;
  carryBasis: string | null;
}

/**
 * A use with a doubt still counts in full; the doubt is passed on as a source of the file's
 * figures.
 */
export interface UsageInput extends Doubted {
  supportId: string;
  usedOn: string;
  amountMinor: number;
}

export const IHRAC_SUPPORT_STATES = [
  'baslamadi',
  'suruyor',
  'bitti',
  'doldu',
  'asildi',
  'sinir_yok',
] as const;
export type SupportState = (typeof IHRAC_SUPPORT_STATES)[number];
export const IHRAC_SUPPORT_STATE_LABELS: Readonly<Record<SupportState, string>> = {
  baslamadi: 'Başlamadı',
  suruyor: 'Sürüyor',
  bitti: 'Süresi bitti',
  doldu: 'Üst sınır doldu',
  asildi: 'Üst sınır aşıldı',
  sinir_yok: 'Üst sınır yazılmadı',
};

export interface SupportResult {
  state: SupportState;
  ownUsed: Figure;
  carriedUsed: Figure;
  usedTotal: Figure;
  /** Lower while it isn't known whether the earlier use counts. */
  remaining: Figure;
  /** What remains if the earlier use doesn't count. */
  remainingUpper: Figure;
  carryNote: string | null;
  issues: GirisIssue[];
}

/** What the files before have used, up to one that starts afresh; `unsure` when a link of the chain is unverified. */
function carriedInto(
  support: SupportInput,
  supports: ReadonlyMap<string, SupportInput>,
  ownOf: (id: string) => number,
) {
  // Holds the starting file too, so files that name each other in a circle end the walk instead of
  // repeating it for ever or counting a use twice.
  const seen = new Set([support.id]);
  // The first sum takes in each link that is followed, the second only what is reached through
  // confirmed links. Their difference is the use in doubt.
  let [minor, sureMinor, sure, files] = [0, 0, true, 0];
  let current = support;
  while (current.carryDecision !== 'devretmiyor') {
    const previous = supports.get(current.previousSupportId ?? '');
    // The chain also ends where no earlier file is named or the named one is not among the files
    // passed in.
    if (!previous || seen.has(previous.id)) break;
    seen.add(previous.id);
    // Once false it stays false, because doubt about one link covers whatever lies behind it. If c
    // surely continues b with 50.00, but b only perhaps continues a with 400.00, the sums are
    // 450.00 and 50.00.
    sure &&= current.carryDecision === 'devrediyor';
    const own = ownOf(previous.id);
    minor += own;
    if (sure) sureMinor += own;
    files += 1;
    current = previous;
  }
  return { minor, sureMinor, files };
}

/**
 * The order decides between states that hold together. An exceeded limit outranks the dates, and
 * the dates outrank a full or missing limit, so a file that used its limit exactly and has ended
 * is 'bitti', not 'doldu'. The first and last day both belong to the period.
 */
function stateOf({ limitMinor, startOn, endOn }: SupportInput, used: number, today: string): SupportState {
  if (limitMinor !== null && used > limitMinor) return 'asildi';
  if (startOn && startOn > today) return 'baslamadi';
  if (endOn && endOn < today) return 'bitti';
  if (limitMinor === null) return 'sinir_yok';
  return used === limitMinor ? 'doldu' : 'suruyor';
}

/** How much of each support file is used: its own uses and those that the files before it left. */
export function computeTradeSupports(
  supports: readonly SupportInput[],
  usages: readonly UsageInput[],
  today: string,
): Map<string, SupportResult> {
  const byId = new Map(supports.map((support) => [support.id, support]));
  const usagesOf = Map.groupBy(usages, ({ supportId }) => supportId);
  const ownOf = (id: string) =>
    (usagesOf.get(id) ?? []).reduce((sum, { amountMinor }) => sum + amountMinor, 0);
  // resultOf() is hoisted and may be declared below, but the constants it reads must be set before
  // this line runs.
  return new Map(supports.map((support) => [support.id, resultOf(support)]));

  function resultOf(support: SupportInput): SupportResult {
    const { limitMinor, startOn, endOn } = support;
    const sources = (usagesOf.get(support.id) ?? []).flatMap(({ usedOn, doubt }) =>
      doubt ? src('kayit', support.id, support.label, { date: usedOn, doubt }) : [],
    );
    const money = (minor: number, options: Parameters<typeof figure>[2] = {}) =>
      figure(minorToDecimal(minor), sources, { unit: 'para', ...options });
    const own = ownOf(support.id);
    const carried = carriedInto(support, byId, ownOf);
    const used = own + carried.minor;
    // Zero also when the unverified link leads to files without uses; then nothing hangs on the
    // answer and no doubt is reported.
    const unsure = carried.minor - carried.sureMinor;
    // Graded on the total with the doubtful use included, so a file can count as exceeded on the
    // strength of use that may turn out not to count.
    const state = stateOf(support, used, today);
    const doubt = unsure
      ? ({
          status: 'tahmini',
          note: 'Önceki dosyanın kullanımının sayılıp sayılmadığı doğrulanmadı.',
        } as const)
      : {};

    const { issues, add } = issuesOf(support.label);
    if (limitMinor === null)
      add('sinir_yok', 'uyari', 'destek üst sınırı yazılmamış; kalan tutar hesaplanamaz.');
    else if (!support.limitBasis) add('sinir_dayanagi', 'bilgi', 'üst sınırın dayanağı yazılmamış.');
    if (limitMinor !== null && used > limitMinor)
      add(
        'sinir_asildi',
        'kritik',
        `üst sınır ${formatTRY(minorToDecimal(used - limitMinor))} aşılmış${unsure ? '; önceki kullanım sayılmıyorsa sonuç değişir' : ''}.`,
      );
    if (unsure)
      add(
        'devir_belirsiz',
        'uyari',
        'önceki dosyanın kullanımının sayılıp sayılmadığı doğrulanmamış; sayıldığı varsayıldı.',
      );
    if (support.carryDecision === 'devretmiyor' && !support.carryBasis)
      add('devir_dayanagi', 'uyari', 'önceki kullanımın sayılmamasının dayanağı yazılmamış.');
    // A missing start or end leaves that side unbounded. Uses outside the period are reported but
    // remain part of the total.
    const outside = (usagesOf.get(support.id) ?? []).filter(
      ({ usedOn }) => (startOn && usedOn < startOn) || (endOn && usedOn > endOn),
    ).length;
    if (outside) add('sure_disi', 'kritik', `${outside} kullanım destek süresinin dışında.`);
    const left = endOn && girisDayDiff(today, endOn);
    // Without an end date there is no number to test, and zero is the last day itself. The states
    // let the warning through for a running file even without a limit, but not for one that is
    // full, exceeded or not yet started.
    if (
      typeof left === 'number' &&
      left >= 0 &&
      left <= GIRIS_YAKLASAN_GUN &&
      ['suruyor', 'sinir_yok'].includes(state)
    )
      add('sure_bitiyor', 'uyari', `destek süresi ${left} gün içinde doluyor.`);

    const over =
      state === 'bitti'
        ? `Destek süresi ${formatDateTR(endOn ?? '')} tarihinde bitti; kalanı yalnız o güne kadarki harcama için istenebilir.`
        : undefined;
    // Never below zero: an overrun shows in the state and the issues instead. The options come
    // last, so a note about doubtful earlier use replaces the one about the ended period.
    const remaining = (usedMinor: number, options: Parameters<typeof figure>[2] = {}) =>
      limitMinor === null
        ? missing('Kalan tutar için destek üst sınırını yazın.', [], ['üst sınır'], 'para')
        : money(Math.max(limitMinor - usedMinor, 0), { note: over, ...options });
    // With a limit of 1,000.00, own use of 7.00 and 450.00 carried, of which 400.00 is in doubt,
    // 543 remains and the upper bound is 943.
    return {
      state,
      ownUsed: money(own),
      carriedUsed: figure(minorToDecimal(carried.minor), [], { unit: 'para', ...doubt }),
      usedTotal: money(used, doubt),
      remaining: remaining(used, doubt),
      remainingUpper: remaining(used - unsure),
      carryNote: carried.files
        ? `Önceki ${carried.files} dosyanın ${formatTRY(minorToDecimal(carried.minor))} kullanımı sayıldı.`
        : null,
      issues,
    };
  }
}

export interface IntlInput {
  id: string;
  label: string;
  program: IntlProgram;
  role: IntlRole;
  callRef: string | null;
  nationalDeadline: string | null;
  internationalDeadline: string | null;
  internationalStatus: IntlStatus;
  nationalStatus: NationalStatus;
  nationalDecisionRef: string | null;
  currency: string;
  eligibleCostMinor: number | null;
  coFinancingMinor: number | null;
  /**
   * Lira for one unit of the currency, as decimal text. It is not read when the currency is
   * already TRY.
   */
  rate: string | null;
  rateOn: string | null;
}

export interface IntlAssessment {
  programLabel: string;
  nationallyFunded: boolean;
  coFinancingShare: Figure;
  eligibleTl: Figure;
  issues: GirisIssue[];
}

export function assessIntl(project: IntlInput, today: string): IntlAssessment {
  const {
    currency,
    eligibleCostMinor: cost,
    coFinancingMinor: own,
    internationalStatus,
    nationalStatus,
  } = project;
  const { issues, add } = issuesOf(project.label);
  // A deadline further off than the warning period, or none at all, adds nothing. The deadline day
  // itself still warns with 0 days left; from the next day the issue is critical.
  const warn = (deadline: string | null, code: string, what: string) => {
    const days = deadline && girisDayDiff(today, deadline);
    if (typeof days !== 'number' || days > GIRIS_YAKLASAN_GUN) return;
    if (days < 0)
      add(`${code}_gecti`, 'kritik', `${what} başvurunun son tarihi ${formatDateTR(deadline ?? '')} idi.`);
    else add(`${code}_yaklasti`, 'uyari', `${what} başvuru için ${days} gün kaldı.`);
  };
  if (internationalStatus === 'hazirlaniyor')
    warn(project.internationalDeadline, 'uluslararasi', 'uluslararası');
  // The national deadline matters while no application has been made, and no longer once the
  // project has been rejected abroad.
  if (nationalStatus === 'basvuru_yok' && internationalStatus !== 'reddedildi')
    warn(project.nationalDeadline, 'ulusal', 'ulusal');
  // An acceptance without its decision reference does not count as funding yet, so a selected
  // project keeps the warning below.
  const nationallyFunded = nationalStatus === 'kabul' && Boolean(project.nationalDecisionRef);
  if (internationalStatus === 'secildi' && !nationallyFunded)
    add(
      'ulusal_fon_yok',
      'uyari',
      'proje uluslararası çağrıda seçilmiş; bu, ulusal fonun kabul edildiği anlamına gelmez.',
    );
  if (nationalStatus === 'kabul' && internationalStatus === 'reddedildi')
    add('secilmedi', 'uyari', 'ulusal fon kabul edilmiş, ancak proje uluslararası çağrıda seçilmemiş.');
  if (cost !== null && own !== null && own > cost)
    add('es_finansman', 'uyari', 'eş finansman, uygun maliyetten büyük; tutarları kontrol edin.');

  // Lira amounts convert at 1 whatever rate was entered. For another currency a missing rate leads
  // to a missing figure further down.
  const rate = currency === 'TRY' ? readDecimal('1') : readDecimal(project.rate);
  const lacksCost = () => missing('Uygun maliyet yazılmamış.', [], ['uygun maliyet'], 'para');
  // The share needs a cost other than zero, as it divides by it, while a contribution of zero is a
  // valid share of 0; 50.00 of 200.00 gives 0.25. The lira amount rejects only an unknown cost, so
  // a cost of zero converts to 0.
  return {
    programLabel: IHRAC_PROGRAM_LABELS[project.program],
    nationallyFunded,
    coFinancingShare:
      cost && own !== null
        ? figure(minorToDecimal(own).dividedBy(minorToDecimal(cost)), [], { unit: 'oran' })
        : missing(
            'Eş finansman payı için uygun maliyeti ve eş finansmanı yazın.',
            [],
            ['eş finansman'],
            'oran',
          ),
    eligibleTl:
      cost === null
        ? lacksCost()
        : rate
          ? figure(minorToDecimal(cost).times(rate), [], {
              unit: 'para',
              note: currency === 'TRY' ? undefined : `${formatDateTR(project.rateOn ?? '')} tarihli kurla.`,
            })
          : missing('TL karşılığı için kuru ve tarihini yazın; kur uydurulmaz.', [], ['kur'], 'para'),
    issues,
  };
}

export interface CurrencySum {
  currency: string;
  totalMinor: number;
  /** Rows without an amount. */
  unknown: number;
}

export function sumByCurrency(
  rows: readonly { currency: string; amountMinor: number | null }[],
): CurrencySum[] {
  // A missing amount adds nothing to the total but raises the count beside it, so a reader can
  // tell an incomplete sum from a complete one. Sorting by currency makes the order independent of
  // that of the rows.
  return [...Map.groupBy(rows, ({ currency }) => currency)]
    .map(([currency, own]) => ({
      currency,
      totalMinor: own.reduce((sum, { amountMinor }) => sum + (amountMinor ?? 0), 0),
      unknown: own.filter(({ amountMinor }) => amountMinor === null).length,
    }))
    .sort((a, b) => compareText(a.currency, b.currency));
}
