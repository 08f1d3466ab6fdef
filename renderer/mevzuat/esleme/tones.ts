/*
 * Gives each state of an impact and of a mapping its badge tone; a state without one does not
 * compile.
 */
import type { Tone } from '#kit/page/tones.ts';
import type { EslemeDurumu, EtkiDurumu } from '#shared/mevzuat/esleme/adlar.ts';

export const ETKI_TONES: Readonly<Record<EtkiDurumu, Tone>> = {
  yeni: 'warning',
  incelendi: 'info',
  ilgisiz: 'neutral',
  parametre_guncellendi: 'success',
};

export const ESLEME_TONES: Readonly<Record<EslemeDurumu, Tone>> = {
  gecerli: 'success',
  oneri: 'warning',
  reddedildi: 'neutral',
  pasif: 'neutral',
};
