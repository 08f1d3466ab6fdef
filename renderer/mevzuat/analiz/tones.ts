/*
 * Gives each state of an analysis, of a card's review and of a card's previous text its tone.
 * Every table is a Record over its whole union, so a state added there fails to compile until it
 * has a tone.
 */
import type { Tone } from '#kit/page/tones.ts';
import type { AnalizDurumu, KartDurumu, OncekiDurum } from '#shared/mevzuat/kart/adlar.ts';

export const ANALIZ_TONES: Readonly<Record<AnalizDurumu, Tone>> = {
  kuyrukta: 'neutral',
  calisiyor: 'info',
  tamam: 'success',
  hata: 'danger',
  iptal: 'warning',
};

export const INCELEME_TONES: Readonly<Record<KartDurumu, Tone>> = {
  yeni: 'warning',
  incelendi: 'success',
  not_alindi: 'info',
  ilgisiz: 'neutral',
  gorev: 'accent',
};

export const ONCEKI_TONES: Readonly<Record<OncekiDurum, Tone>> = {
  depoda: 'success',
  belge_yok: 'warning',
  madde_yok: 'warning',
  yeni_madde: 'info',
  uygulanamaz: 'neutral',
};
