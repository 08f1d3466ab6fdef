/*
 * Turns the ratio cards of a run into a short list of question cards. The card list fixes the
 * order and names a main ratio code and further codes for each question; buildCfoCards looks these
 * up among the cards it is given and calculates no ratio itself. Comment and action come from the
 * main ratio's own comment where it has one, otherwise from its note, its status or a fixed
 * sentence.
 */
import type { CfoCard, RatioCard } from '#shared/contracts/analiz/analiz-gorunum.ts';

/**
 * Both fields hold ratio codes that must match RatioCard.code exactly; a misspelt code raises no
 * error, its figure just drops out.
 */
interface CardSpec extends Pick<CfoCard, 'code' | 'title'> {
  ratio: string;
  extras: readonly string[];
}

/** The questions that a finance director asks first, each answered by one ratio with others beside it. */
const CARDS: readonly CardSpec[] = [
  {
    code: 'LIKIDITE',
    title: 'Kısa vadeli borçlar ödenebiliyor mu?',
    ratio: 'CARI_ORAN',
    extras: ['NAKIT_ORANI', 'NIS'],
  },
  {
    code: 'NAKIT_DONGUSU',
    title: 'Para işletmede kaç gün bağlı kalıyor?',
    ratio: 'NAKIT_DONUSUM',
    extras: ['DSO', 'DIO', 'DPO'],
  },
  {
    code: 'BORCLULUK',
    title: 'Borç özkaynağa göre ne düzeyde?',
    ratio: 'BORC_OZKAYNAK',
    extras: ['KV_BORC_PAYI', 'FIN_BORC_AKTIF'],
  },
  {
    code: 'FAIZ_YUKU',
    title: 'Faaliyet kârı faizi karşılıyor mu?',
    ratio: 'FAIZ_KARSILAMA',
    extras: ['FAALIYET_MARJ'],
  },
  {
    code: 'KARLILIK',
    title: 'Satıştan ve özkaynaktan ne kazanılıyor?',
    ratio: 'NET_MARJ',
    extras: ['BRUT_MARJ', 'ROE'],
  },
  {
    code: 'NAKIT_URETIMI',
    title: 'Kâr nakde dönüşüyor mu?',
    ratio: 'NAKIT_KALITESI',
    extras: ['FAAL_NAKIT_KVYK'],
  },
];

export function buildCfoCards(ratios: readonly RatioCard[]): CfoCard[] {
  const byCode = new Map(ratios.map((ratio) => [ratio.code, ratio]));
  return CARDS.flatMap(({ code, title, ratio: ratioCode, extras }) => {
    const ratio = byCode.get(ratioCode);
    // Without its main ratio the whole card is left out, so the result can be shorter than CARDS
    // and its positions aren't fixed.
    if (!ratio) return [];
    const { comment } = ratio;
    return [
      {
        code,
        title,
        figure: ratio.value,
        extras: extras.flatMap((extra) => {
          // A missing extra costs only itself: without NIS the LIKIDITE card still shows
          // NAKIT_ORANI.
          const card = byCode.get(extra);
          return card ? [{ label: card.name, figure: card.value }] : [];
        }),
        comment: comment
          ? `${comment.durum} ${comment.neden}`
          : (ratio.value.note ?? `${ratio.name} hesaplanamadı.`),
        action: comment?.aksiyon ?? actionWithoutValue(ratio),
        basis: [`${ratio.name} = ${ratio.formulaText}`, ratio.thresholdSourceText],
      },
    ];
  });
}

/** Negative equity, or a loss, allows no ratio although nothing is missing. */
const actionWithoutValue = ({ status }: RatioCard): string =>
  status === 'NOT_CALCULABLE'
    ? 'Eksik veri yok; oranı engelleyen tutarın nedenini mali tablolarda inceleyin.'
    : 'Eksik veriyi tamamlayıp analizi yeniden çalıştırın.';
