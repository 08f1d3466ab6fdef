import { defined } from '../../money/defined.ts';

export const ZIRVE_SINIRLAR = defined(
  {
    maxTaramaSureMs: 120_000,
    maxGezilenGirdi: 300_000,
    maxDerinlik: 6,
    maxAdayDosya: 10_000,
    turBasinaDosya: 25,
    turBasinaDosyaUst: 200,
    maxTurSureMs: 600_000,
    maxLevhaDosyasi: 500,
    maxCalisanSatiri: 5_000,
    maxKartSatiri: 2_000,
    /** LocalDB opens no larger database. */
    maxDosyaBayt: 10 * 1024 ** 3,
  },
  'Uygulama sınırı: yüzlerce firması ve on yılı olan bir büronun klasörü sığar; yanlışlıkla seçilen bir disk programı kilitlemez.',
  '2026-10-18',
);

/** By this name a year that came from the folder is recognised later. */
export const klasorKaynakAdi = (yil: number): string => `Zirve klasörü · ${yil}`;

/** A second firm of the company has its own name behind the year. */
export const isFolderSource = ({ name }: { name: string }, yil: number): boolean =>
  name === klasorKaynakAdi(yil) || name.startsWith(`${klasorKaynakAdi(yil)} · `);
