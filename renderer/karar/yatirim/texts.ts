/*
 * Holds the Turkish titles and descriptions that the route list and the centre page share, so both
 * show the same wording.
 */
import type { YatirimKind } from '#shared/karar/yatirim/kinds.ts';

export const CENTRE_TITLE = 'Yatırım ve Değerleme';
/**
 * The sentence says six tools in words, so it has to change when a kind is added or removed.
 */
export const CENTRE_TEXT = 'Yatırım kararları ve değerleme için altı araç ile kayıtlı dosyalarınız.';

/**
 * A kind without a text here does not compile.
 */
export const TOOL_TEXTS: Readonly<Record<YatirimKind, string>> = {
  fizibilite:
    'NBD, İVO, MİVO, geri ödeme, kârlılık endeksi ve ROI; vergi, amortisman, enflasyon, senaryo ve hassasiyet.',
  dcf: 'FCFF / FCFE ile firma ve özkaynak değeri; terminal değer, net borç, pay başına değer ve hassasiyet matrisi.',
  wacc: 'CAPM ile özkaynak maliyeti, beta dönüşümü, vergi kalkanı ve hedef sermaye yapısıyla WACC.',
  carpan: 'F/K, FD/FAVÖK, PD/DD ve diğer çarpanlar; emsal medyanıyla değer aralığı ve DCF ile özet.',
  temettu: 'Temettü verimi, dağıtım ve karşılama oranı, trend, Gordon ve iki aşamalı model.',
  tahvil: 'Fiyat ↔ getiri (YTM), tahakkuk, durasyon, konveksite ve faiz duyarlılığı; iskontolu bono.',
};
