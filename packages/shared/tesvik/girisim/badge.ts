/*
 * Works out from a badge's recorded dates on which days it holds, what state it is in and what is
 * still to be done about it. badgeSpan gives the days, and isRenewed and lacksBadgeOn compare the
 * spans of several badges. assessBadge looks at one badge on one day and collects issues along
 * with the parameters it read; whether the badge was renewed is for its caller to say. Without a
 * written end date, the end is derived from the issue date and a legal duration in months. Dates
 * are compared as text, which needs the YYYY-MM-DD form.
 */
import { commonSpan, holdsOn, NEVER, type Span } from '../../dates/span.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import { readDecimal } from '../../text/display.ts';
import { identityKey } from '../../text/folding.ts';
import type { ParameterReading } from '../arge/parameters.ts';
import type { BadgePhase } from './deal-values.ts';
import { type GirisIssue, issuesOf } from './issue.ts';
import {
  GIRIS_YAKLASAN_GUN,
  girisAddDays,
  girisAddMonths,
  girisDayDiff,
  girisMissingParamNote,
  readGirisParam,
} from './parameters.ts';

export interface BadgeInput {
  name: string;
  /**
   * Entered by hand, so it can contradict the dates below; assessBadge reports some of these
   * contradictions instead of correcting the phase.
   */
  phase: BadgePhase;
  applicationOn: string | null;
  issuedOn: string | null;
  validTo: string | null;
  renewalDueOn: string | null;
  decisionOn: string | null;
  cancelledOn: string | null;
  criteriaChangedOn: string | null;
  ownershipChangedOn: string | null;
  ownershipChangePercent: string | null;
  changeNotifiedOn: string | null;
}

/**
 * Derived for a given day, unlike the entered phase: a badge in phase 'verildi' can come out as
 * 'gecerli', 'suresi_doldu', 'belirsiz' or, once its cancellation date is reached, 'iptal'.
 */
export const GIRIS_BADGE_STATES = [
  'verilmedi',
  'gecerli',
  'suresi_doldu',
  'belirsiz',
  'olumsuz',
  'iptal',
] as const;
export type BadgeState = (typeof GIRIS_BADGE_STATES)[number];
export const GIRIS_BADGE_STATE_LABELS: Readonly<Record<BadgeState, string>> = {
  verilmedi: 'Henüz verilmedi',
  gecerli: 'Geçerli',
  suresi_doldu: 'Süresi doldu',
  belirsiz: 'Süresi belirsiz',
  olumsuz: 'Olumsuz sonuçlandı',
  iptal: 'İptal edildi',
};

export interface BadgeAssessment {
  state: BadgeState;
  validityEnd: string | null;
  /** From the legal duration, not from the certificate. */
  validityDerived: boolean;
  /** The first day by which a change must be notified. */
  changeDueOn: string | null;
  issues: GirisIssue[];
  params: ParameterReading[];
}

/** On which days the company is a "teknogirişim şirketi": from the badge's issue to its end. */
export function badgeSpan(badge: BadgeInput, set: ParameterSet): Span {
  const { phase, issuedOn, validTo, cancelledOn } = badge;
  // A cancelled badge still counts for the time before its cancellation, but only when that date
  // is known; without it no day is claimed.
  if (phase !== 'verildi' && !(phase === 'iptal' && cancelledOn)) return NEVER;
  // The duration is the one read for the issue date, not for today, and only if the certificate's
  // own end isn't written.
  const months = !validTo && issuedOn ? readGirisParam(set, 'badgeMonths', issuedOn).value : null;
  const end = validTo ?? (issuedOn && months ? girisAddMonths(issuedOn, months.toNumber()) : null);
  // An unwritten issue date leaves the start null, so callers must tell a span with an unknown
  // start from a proven one.
  return commonSpan({ from: issuedOn, to: end }, { to: cancelledOn });
}

/** Whether a later badge of the same company has taken its place. */
export function isRenewed(badge: BadgeInput, others: readonly BadgeInput[], set: ParameterSet): boolean {
  const { to: end } = badgeSpan(badge, set);
  return others.some((other) => {
    const { from, to } = badgeSpan(other, set);
    // Without this badge's issue date, the other one counts as later only if it starts after this
    // one's end.
    const isLater = from && badge.issuedOn ? from > badge.issuedOn : Boolean(from && end && from > end);
    return (
      other !== badge &&
      isLater &&
      identityKey(other.name) === identityKey(badge.name) &&
      (!to || !end || to > end)
    );
  });
}

/** Why no badge covers the day; none when one does. */
export function lacksBadgeOn(badges: readonly BadgeInput[], set: ParameterSet, day: string): string | null {
  const spans = badges.map((badge) => ({ name: badge.name, ...badgeSpan(badge, set) }));
  const covering = spans.filter((span) => holdsOn(span, day));
  // A span with an unknown start may hold on the day without proving it, so only one with a known
  // start settles the question.
  if (covering.some(({ from }) => from)) return null;
  if (covering[0])
    return `"${covering[0].name}" rozetinin geçerli olup olmadığı bilinmiyor (verildiği tarih yazılmamış)`;
  // Badges that never held are left out, so that none of them is named as ended or as issued
  // later.
  const known = spans.filter(({ from }) => from !== NEVER.from);
  const ended = known
    .filter(({ to }) => to && to < day)
    .sort((a, b) => (a.to ?? '').localeCompare(b.to ?? ''));
  // The sort is ascending, so of ends in 2023 and 2024 the one in 2024 is reported.
  const last = ended.at(-1);
  if (last?.to) return `"${last.name}" rozeti ${formatDateTR(last.to)} tarihinde sona ermiş`;
  const undated = badges.find(({ phase, cancelledOn }) => phase === 'iptal' && !cancelledOn);
  if (undated) return `"${undated.name}" rozetinin iptal tarihi yazılmamış`;
  const later = known.find(({ from }) => from && from > day);
  return later?.from
    ? `"${later.name}" rozeti ${formatDateTR(later.from)} tarihinde verilmiş`
    : 'şirketin teknogirişim rozeti kayıtlı değil';
}

/**
 * The order of the checks decides: a cancellation outranks the rest, from its very day on. The end
 * day still counts as valid: with an end of 2026-03-31 the state is 'gecerli' on that day and
 * 'suresi_doldu' on the next.
 */
function stateOf({ phase, cancelledOn }: BadgeInput, end: string | null, today: string): BadgeState {
  if (phase === 'iptal' || (cancelledOn && cancelledOn <= today)) return 'iptal';
  if (phase === 'reddedildi') return 'olumsuz';
  if (phase !== 'verildi') return 'verilmedi';
  if (!end) return 'belirsiz';
  return end < today ? 'suresi_doldu' : 'gecerli';
}

export function assessBadge(
  badge: BadgeInput,
  set: ParameterSet,
  today: string,
  renewed = false,
): BadgeAssessment {
  const { issues, add } = issuesOf(badge.name);
  const params: ParameterReading[] = [];
  // Parameters are read through this wrapper so that params lists what the assessment rests on.
  const read = (name: Parameters<typeof readGirisParam>[1], date: string) => {
    const reading = readGirisParam(set, name, date);
    params.push(reading);
    return reading;
  };

  const derivedEnd = () => {
    const { issuedOn } = badge;
    if (!issuedOn) return null;
    const duration = read('badgeMonths', issuedOn);
    if (duration.value) return girisAddMonths(issuedOn, duration.value.toNumber());
    add(
      'gecerlilik_parametresi',
      'uyari',
      `${girisMissingParamNote(duration, issuedOn)} Belgede yazan bitiş tarihini de girebilirsiniz.`,
    );
    return null;
  };
  // derivedEnd runs only when validTo is null, so a written end neither reads the duration nor
  // raises an issue about it.
  const validityEnd = badge.validTo ?? derivedEnd();
  const state = stateOf(badge, validityEnd, today);
  // Holds the arrays themselves, not copies: what is added further down still reaches the caller.
  const result = {
    state,
    validityEnd,
    validityDerived: !badge.validTo && validityEnd !== null,
    issues,
    params,
  };
  // What a badge leaves to do passes to its successor.
  if (state === 'iptal' || state === 'olumsuz' || renewed) return { ...result, changeDueOn: null };

  if (state === 'verilmedi' && badge.decisionOn)
    add('karar_asamasi', 'uyari', 'olumsuz karar tarihi yazılmış, ancak aşama değiştirilmemiş.');
  if (state === 'verilmedi' && badge.issuedOn)
    add('rozet_asamasi', 'uyari', 'rozetin verildiği tarih yazılmış, ancak aşama "Rozet verildi" değil.');
  if (state === 'verilmedi' && badge.phase === 'basvuruldu' && !badge.applicationOn)
    add('basvuru_tarihi', 'bilgi', 'başvuru tarihi yazılmamış.');
  if (badge.phase === 'verildi' && !badge.issuedOn && !badge.validTo)
    add(
      'belge_tarihi',
      'kritik',
      'rozet verilmiş görünüyor, ancak verildiği ya da bittiği tarih yazılmamış.',
    );
  if (state === 'suresi_doldu')
    add('rozet_bitti', 'kritik', `rozetin süresi ${formatDateTR(validityEnd ?? '')} tarihinde dolmuş.`);

  const until = (date: string | null) => (date ? girisDayDiff(today, date) : null);
  const left = until(validityEnd);
  if (state === 'gecerli' && left !== null && left <= GIRIS_YAKLASAN_GUN)
    add('rozet_bitiyor', 'uyari', `rozetin süresi ${left} gün içinde doluyor.`);
  const toRenew = until(badge.renewalDueOn);
  // A missed renewal matters only for a badge that was issued; the notice of a nearing date below
  // has no such condition.
  if (toRenew !== null && toRenew < 0 && state !== 'verilmedi')
    add(
      'yenileme_gecti',
      'kritik',
      `yenileme başvurusunun son tarihi ${formatDateTR(badge.renewalDueOn ?? '')} idi.`,
    );
  if (toRenew !== null && toRenew >= 0 && toRenew <= GIRIS_YAKLASAN_GUN)
    add('yenileme_yaklasti', 'uyari', `yenileme başvurusu için ${toRenew} gün kaldı.`);

  // The change date starts the period, but its length is read for today. With a length of 30 days,
  // a change on 1 March would fall due on 31 March.
  const dueOf = (changedOn: string | null) => {
    if (!changedOn) return null;
    const days = read('noticeDays', today);
    if (days.value) return girisAddDays(changedOn, days.value.toNumber());
    add('bildirim_parametresi', 'uyari', girisMissingParamNote(days, today));
    return null;
  };
  // Returns the due date only while the notice is open, even if it has passed. A notice dated
  // before the change doesn't count for it: changed on 2026-03-10 and notified on 2026-03-01 is
  // still open. The one notification date answers for both kinds of change.
  const followNotice = (changedOn: string | null, what: string): string | null => {
    const due = dueOf(changedOn);
    if (!due || !changedOn) return null;
    const { changeNotifiedOn: notified } = badge;
    const done = notified !== null && notified >= changedOn;
    if (done && notified > due)
      add(
        'bildirim_gec',
        'uyari',
        `${what} ${formatDateTR(due)} tarihine kadar bildirilmeliydi; bildirim geç yapılmış.`,
      );
    if (!done && due < today)
      add(
        'bildirim_gecikti',
        'kritik',
        `${what} ${formatDateTR(due)} tarihine kadar bildirilmeliydi; bildirim yazılmamış.`,
      );
    if (!done && due >= today)
      add('bildirim_bekliyor', 'uyari', `${what} ${formatDateTR(due)} tarihine kadar bildirilmelidir.`);
    return done ? null : due;
  };
  const dues = [
    followNotice(badge.criteriaChangedOn, 'başvuru kriterlerindeki değişiklik'),
    followNotice(mustNotifyOwnership() ? badge.ownershipChangedOn : null, 'ortaklık yapısındaki değişiklik'),
  ].filter((due) => due !== null);
  // ISO dates sort as text in order of time, so the first is the earliest open one.
  return { ...result, changeDueOn: dues.sort()[0] ?? null };

  /** Until the change is known to be small, it counts as one to be notified. */
  function mustNotifyOwnership(): boolean {
    // Returning first keeps the threshold out of params, and its issues out of the list, when
    // ownership hasn't changed.
    if (!badge.ownershipChangedOn) return false;
    const threshold = read('ownershipPoints', today);
    const change = readDecimal(badge.ownershipChangePercent);
    if (!change)
      add(
        'ortaklik_yuzdesi',
        'uyari',
        'ortaklık değişikliğinin yüzdesi yazılmamış; bildirim gerektiği varsayıldı.',
      );
    if (!threshold.value) add('ortaklik_parametresi', 'uyari', girisMissingParamNote(threshold, today));
    // Only a change above the threshold counts: with a threshold of 10 points, 10 needs no notice
    // and 10.5 does.
    return !change || !threshold.value || change.greaterThan(threshold.value);
  }
}
