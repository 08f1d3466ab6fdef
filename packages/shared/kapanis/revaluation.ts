/*
 * Fixes the choices for a foreign-currency revaluation, with their display names and defaults, and
 * checks typed foreign amounts. The union types come from the `as const` arrays and the name maps
 * are Records over those unions, so a value added to a list without a name fails to compile.
 * foreignAmountProblem judges by foreignAmountOf, so a non-empty text is accepted exactly when it
 * can be normalised.
 */
import { fromMinor } from '../money/minor.ts';
import { tryParseMoneyText } from '../text/money-input.ts';

export const KUR_TURLERI = ['forexBuying', 'forexSelling', 'banknoteBuying'] as const;
export type KurTuru = (typeof KUR_TURLERI)[number];
export const KUR_TURU_ADLARI: Readonly<Record<KurTuru, string>> = {
  forexBuying: 'Döviz alış',
  forexSelling: 'Döviz satış',
  banknoteBuying: 'Efektif alış',
};

export const KREDI_ZARAR_HESAPLARI = ['656', '780'] as const;

export const KUR_DEGERLEME_SATIR_DURUMLARI = [
  'hesaplandi',
  'tahmini',
  'eksik',
  'dogrulanmali',
  'kapsam_disi',
] as const;
export type KurDegerlemeSatirDurumu = (typeof KUR_DEGERLEME_SATIR_DURUMLARI)[number];
export const KUR_DEGERLEME_SATIR_DURUM_ADLARI: Readonly<Record<KurDegerlemeSatirDurumu, string>> = {
  hesaplandi: 'Hesaplandı',
  tahmini: 'Eski kurla',
  eksik: 'Eksik',
  dogrulanmali: 'Doğrulanmalı',
  kapsam_disi: 'Kapsam dışı',
};

export interface KurDegerlemeSecenekleri {
  kasaKuru: KurTuru;
  borcKuru: KurTuru;
  krediZararHesabi: (typeof KREDI_ZARAR_HESAPLARI)[number];
}

/** Cash is valued as banknotes, all else as foreign exchange. */
export const VARSAYILAN_KUR_SECENEKLERI: KurDegerlemeSecenekleri = {
  kasaKuru: 'banknoteBuying',
  borcKuru: 'forexBuying',
  krediZararHesabi: '656',
};

/** "10.000,50" as "10000.50"; none for what is no amount with at most two decimals. */
export function foreignAmountOf(typed: string): string | null {
  const read = tryParseMoneyText(typed);
  // A successful parse may still carry a null `minor`; that counts as no amount too.
  return read.ok && read.minor !== null ? fromMinor(read.minor).toFixed(2) : null;
}

/** Why a typed amount can't be saved; an empty one can. */
export function foreignAmountProblem(accountCode: string, typed: string): string | null {
  // The normalised amount is compared as text, so a zero ("0.00") is truthy and passes.
  if (!typed.trim() || foreignAmountOf(typed)) return null;
  // The sign merely picks the message once parsing has failed. Both the ASCII hyphen and the
  // typographic minus are recognised.
  const reason = /^\s*[-−]/.test(typed)
    ? 'Tutar negatif olamaz.'
    : 'Tutarı 10.000,50 biçiminde, en çok iki ondalıkla yazın.';
  return `${accountCode} döviz tutarı: ${reason}`;
}
