/*
 * Works out the filing and report deadlines under the communiqué, words them for display and reads
 * the penalty for a missing report from the parameter ledger. teblig49Sureleri returns plain
 * calendar days; the two text functions move a day to the next working day when they show it. The
 * penalty goes another way: a version is resolved for a date, its text is split into bounds, and
 * each bound becomes a figure or an explained gap.
 */
import { payDayOf } from '../../dates/due-day.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { addMonths, monthEnd } from '../../dates/months.ts';
import type { Decimal } from '../../money/decimal.ts';
import { defined } from '../../money/defined.ts';
import { figure, missing } from '../../money/figure.ts';
import { minorToDecimal } from '../../money/minor.ts';
import { type ParameterSet, parameterSource, paramRef, resolveParameter } from '../../parametre/versions.ts';
import { GELIR_BEYAN_AYI, KURUMLAR_BEYAN_AYI, returnMonth } from '../../sirket/companies/return-due.ts';
import { formatDate } from '../../text/dates.ts';
import { tutarMetniniCoz } from './amount-text.ts';
import { approvalNote, approvalStatus, TEBLIG49_PARAMETRE_KODLARI } from './thresholds.ts';

const COMMUNIQUE = '3568 sayılı Kanun 49 Sıra No.lu Genel Tebliği';
const SINCE = '2025-01-01';

/**
 * Each duration carries its legal basis, which the results pass on. The two return months are
 * taken from the company module, so they aren't written down twice.
 */
export const TEBLIG49_SURELER = {
  kvBeyannameAy: defined(KURUMLAR_BEYAN_AYI.value, 'KVK md. 14', SINCE),
  gvBeyannameAy: defined(GELIR_BEYAN_AYI.value, 'GVK md. 92', SINCE),
  tasdikAy: defined(2, COMMUNIQUE, SINCE),
  tasdikUcAy: defined(3, `${COMMUNIQUE} (KVK 5/1-d-4 istisnası)`, SINCE),
  uyariGun: defined(30, 'Yerleşik kural', SINCE),
  muhletGun: defined(60, 'VUK mükerrer md. 227/3', SINCE),
};

/**
 * Cuts the date to its month before adding, so the day can't overflow: 2026-04-30 plus 2 gives
 * 2026-06-30, and plus 3 gives 2026-07-31.
 */
export const aySonunaEkle = (date: string, months: number): string =>
  monthEnd(addMonths(date.slice(0, 7), months));

/** "31.05.2026, tatil nedeniyle 01.06.2026" (VUK md. 18) */
export function sonGunMetni(date: string): string {
  const day = payDayOf(date);
  return day === date ? formatDate(date) : `${formatDate(date)}, tatil nedeniyle ${formatDate(day)}`;
}

/** How far a last day is, counted to the working day to which it moves. */
export function kalanGunMetni(date: string, today: string): string {
  // Positive while the day lies ahead. For 31.05.2026, which moves to 1 June, 30 May gives "2 gün
  // kaldı" and 1 June gives "bugün".
  const days = daysBetween(today, payDayOf(date)) ?? 0;
  if (!days) return 'bugün';
  return days > 0 ? `${days} gün kaldı` : `${-days} gün geçti`;
}

/** Items whose report is due a month later, as long as no other item needs one. */
const UC_AYLIK_KALEMLER: ReadonlySet<string> = new Set(['a4']);

/** `tasdikIds` are the items that need a report: one report covers them all, so the earliest day leads. */
export function teblig49Sureleri(gv: boolean, donemSonu: string, tasdikIds: readonly string[] = []) {
  const { tasdikAy, tasdikUcAy, muhletGun } = TEBLIG49_SURELER;
  // Supplies just the legal basis below; the date itself comes from returnMonth.
  const declaration = TEBLIG49_SURELER[gv ? 'gvBeyannameAy' : 'kvBeyannameAy'];
  const beyannameSonGunu = monthEnd(returnMonth(donemSonu, gv));
  const tasdikSonGunu = aySonunaEkle(beyannameSonGunu, tasdikAy.value);
  // Null for income tax, because the exception belongs to the corporate tax law.
  const tasdikSonGunuUcAy = gv ? null : aySonunaEkle(beyannameSonGunu, tasdikUcAy.value);
  // The length check matters, as every() is true for an empty list. ['a4'] takes the later day; a4
  // together with another item takes the earlier one. With income tax the later day is null, so
  // the ordinary day applies in any case.
  const hasThreeMonths = tasdikIds.length > 0 && tasdikIds.every((id) => UC_AYLIK_KALEMLER.has(id));
  return {
    donemSonu,
    beyannameSonGunu,
    tasdikSonGunu,
    tasdikSonGunuUcAy,
    uygulananSonGun: (hasThreeMonths && tasdikSonGunuUcAy) || tasdikSonGunu,
    muhletGun: muhletGun.value,
    dayanaklar: {
      beyanname: declaration.basis,
      tasdik: tasdikAy.basis,
      ucAy: gv ? null : tasdikUcAy.basis,
      muhlet: muhletGun.basis,
    },
    not: 'Tarihler genel süredir: son gün resmî tatile denk gelirse süre izleyen ilk iş gününe uzar (VUK md. 18) ve Bakanlık süreyi uzatabilir. Kesin tarihi GİB Vergi Takvimi’nden doğrulayın. Özel hesap döneminde dönem bitiş tarihi esas alınır.',
  };
}

/** Users type it into the ledger as they write money: "400.000" is not 400. */
function amountOf(text: string): Decimal | null {
  // Counts in kuruş: "400.000" gives 40000000. Empty, zero and unreadable texts all end as null.
  const minor = tutarMetniniCoz(text);
  return typeof minor === 'number' ? minorToDecimal(minor) : null;
}

/** The ledger keeps the penalty as "least|most", or as one amount. */
export function teblig49CezaCoz(parameters: ParameterSet, asOf: string) {
  const code = TEBLIG49_PARAMETRE_KODLARI.ceza;
  const version = resolveParameter(parameters, code, asOf);
  // Without a version both bounds stay empty.
  const [least = null, second] = version?.value.split('|').map(amountOf) ?? [];
  // A single amount serves as both bounds.
  const most = second ?? least;
  // Needs both a version and a readable amount; otherwise it reports the parameter code as missing
  // rather than showing zero.
  const bound = (amount: Decimal | null, name: string) =>
    version && amount
      ? figure(amount, [parameterSource(version, `${code} (Parametreler, ${version.validFrom} sürümü)`)], {
          unit: 'para',
          note: approvalNote(version),
          status: approvalStatus(version),
        })
      : missing(
          `Tasdik raporu verilmemesinde uygulanacak özel usulsüzlük cezasının ${name} (${code}) ${asOf} tarihinde Parametreler defterinde yok.`,
          [],
          [code],
          'para',
        );
  // tekTutar is true for "5.000" and for "5.000|5.000", and false when no amount was found.
  return {
    asOf,
    alt: bound(least, 'alt sınırı'),
    ust: bound(most, 'üst sınırı'),
    ref: paramRef(version, code),
    tekTutar: Boolean(most && least?.equals(most)),
  };
}
