import { BILGI_BEKLENIYOR } from '#shared/text/display.ts';

/** What became of one section that a support report takes from elsewhere. */
export interface TraceEntry {
  source: string;
  section: string;
  state: keyof typeof TRACE_STATES;
  rows: number;
}

export const TRACE_STATES = {
  alindi: 'Alındı',
  kayit_yok: 'Kayıt yok',
  bilgi_bekleniyor: BILGI_BEKLENIYOR,
  yetki_yok: 'Yetki yok',
  hazirlanamadi: 'Hazırlanamadı',
} as const;
