/** Said of a run without an income statement when the run itself gives no reason. */
export const NO_INCOME_REASON = 'Mizanda gelir tablosu hesapları (6’lı grup) bulunmuyor.';

/**
 * A text for the reader that does two things: it says the amount contains a period result derived
 * from income and expense accounts that are still open, and it calls the amount an estimate. Keep
 * both halves when rewording, since the figure alone shows neither.
 */
export const SYNTHETIC_NOTE =
  'Tutar, mizandaki açık gelir ve gider hesaplarından türetilen dönem sonucunu içerir; tahminidir.';

/** Why a formal table or one of its amounts is missing. */
export const TEKDUZEN_REASONS = {
  incomeUnavailable: 'Bu çalıştırmada gelir tablosu yok: mizanda açık gelir ve gider hesabı bulunmuyor.',
  previousIncomeUnavailable: 'Karşılaştırma döneminde gelir tablosu yok.',
  incomeNetFromBalance: 'Gelir tablosu olmadığı için bilançodaki dönem net kârından (59) alındı.',
  previousMissing: 'Önceki dönemin bilançosu yok; dönem başı nakit mevcudu bilinmiyor.',
  cashLine: 'Brüt nakit giriş ve çıkışları mizandan elde edilemez; banka ve kasa hareketleri gerekir.',
  cashflow: 'Mizan yalnız bakiyeleri verir: nakit giriş ve çıkış satırları bilgi bekliyor.',
  fundLine: 'Fon kaynağı ve kullanımı mizandan elde edilemez; dönem içi hareketler gerekir.',
  fundFlow: 'Mizan yalnız bakiyeleri verir: fon akım tablosu dönem içi hareketler olmadan doldurulamaz.',
  incomeMissingForExtra: 'Bu çalıştırmada gelir tablosu olmadığı için tutar yazılamadı.',
  distributionLine: 'Kâr dağıtım kararı mizanda yer almaz; genel kurul kararı gerekir.',
  profitDistribution: 'Kâr dağıtım kararı bilinmiyor: dağıtım satırları bilgi bekliyor.',
  costLine:
    'Üretim maliyetinin kırılımı mizan bakiyelerinden elde edilemez; dönem içi maliyet hareketleri gerekir.',
  costOfSales: 'Üretim maliyeti satırları bilgi bekliyor.',
} as const;
/**
 * The keys are taken from the object itself, so a reason added above is accepted here at once, and
 * removing or renaming one makes the compiler reject code that still names the old key. Only the
 * key is typed here; the Turkish text is looked up with it.
 */
export type TekduzenReason = keyof typeof TEKDUZEN_REASONS;
