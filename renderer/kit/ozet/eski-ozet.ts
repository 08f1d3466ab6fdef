import type { OzetDikkati, OzetGirdisi, OzetOnemi } from './ozet-girdisi.ts';
import type { OzetKaynagi } from './ozet-kaydi.ts';

/** A summary as three plain lists, the form in which most screens write it. */
export interface EskiOzet {
  /** Not there while the screen loads. */
  headline?: string;
  attention: readonly string[];
  next: readonly string[];
  /** Less important points. */
  dusuk?: readonly string[];
  bilgi?: readonly string[];
}

const dikkatler = (metinler: readonly string[], onem: OzetOnemi): OzetDikkati[] =>
  metinler.map((metin) => ({ metin, onem }));

/** `onek` and `kimlik` form the marks by which the strip is found. */
export const eskiOzettenGirdi = (
  { headline, attention, next, dusuk = [], bilgi = [] }: EskiOzet,
  onek: string,
  kimlik: string,
): OzetGirdisi => ({
  neOluyor: [{ metin: headline ?? 'Özet hazırlanıyor.', veri: { [`data-${onek}-yargi`]: '' } }],
  dikkat: [...dikkatler(attention, 'orta'), ...dikkatler(dusuk, 'dusuk')],
  bekliyor: next,
  tam: true,
  ...(bilgi.length > 0 && { bilgi }),
  veri: { [`data-${onek}-ozet`]: kimlik },
});

/** What a page header takes as the screen's summary. */
export const eskiOzetKaynagi = (eski: EskiOzet, onek: string): OzetKaynagi =>
  eski.headline === undefined ? { yukleniyor: true } : { girdi: eskiOzettenGirdi(eski, onek, onek) };
