import type { ExecutiveSummaryDto } from '#shared/rapor/degerlendirme/dto.ts';
import { type GuidanceStep, LEVEL_LABELS_BESIDE_SCORE } from '#shared/rapor/degerlendirme/summary.ts';
import { attentionText, whenAndWho, YOL_KAPALI_NOTU } from '#shared/rapor/degerlendirme/wording.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { OzetDikkati, OzetGirdisi, OzetMaddesi, OzetRozeti } from './ozet-girdisi.ts';
import { denetimOzetiniSadelestir } from './sade-ozet.ts';

/** A general evaluation as the strip shows it. */
export const degerlendirmedenOzet = (summary: ExecutiveSummaryDto): OzetGirdisi => ({
  neOluyor: [{ metin: summary.yargi, testId: 'genel-degerlendirme-yargi' }],
  dikkat: attentionOf(summary),
  bekliyor: summary.yorumKapali
    ? [YOL_KAPALI_NOTU]
    : summary.yol.map((step) => itemOf(step.adim, 'genel-degerlendirme-yol', step)),
  rozetler: [
    ...scoreBadge(summary),
    ...(summary.duzey ? [{ metin: LEVEL_LABELS_BESIDE_SCORE[summary.duzey] }] : []),
  ],
  kapsam: scopeLines(summary),
  kapsamTestKimligi: 'genel-degerlendirme-kapsam',
  eskiTestKimligi: 'genel-degerlendirme',
});

/** An evaluation is written for a report's first page; above a screen it is compact, whatever its report. */
export function degerlendirmeOzetiKoda(summary: ExecutiveSummaryDto, code: string): OzetGirdisi {
  return { ...denetimOzetiniSadelestir(degerlendirmedenOzet(summary)), veri: { 'data-degerlendirme': code } };
}

function itemOf(metin: string, testId: string, followUp: Omit<GuidanceStep, 'adim'>): OzetMaddesi {
  const { hedef } = followUp;
  const not = whenAndWho(followUp);
  return {
    metin,
    testId,
    ...(hedef && {
      hedef: {
        rota: hedef.rota,
        arama: { ...hedef.parametreler, ...(hedef.satir && { satir: hedef.satir }) },
      },
    }),
    ...(not && { not }),
  };
}

function attentionOf({ dikkat, duzey }: ExecutiveSummaryDto): OzetDikkati[] {
  if (!dikkat.length && duzey === 'eksik')
    return [{ metin: 'Değerlendirme için gerekli veri henüz yok.', onem: 'bilgi' }];
  return dikkat.map((item) => ({
    ...itemOf(attentionText(item), 'genel-degerlendirme-madde', item),
    onem: item.oncelik,
  }));
}

const scoreBadge = ({ puan, puanEtiketi }: ExecutiveSummaryDto): OzetRozeti[] =>
  puan?.value
    ? [
        {
          metin: `${formatInteger(puan.value)} / 100`,
          testId: 'genel-degerlendirme-puan',
          ipucu: puanEtiketi,
        },
      ]
    : [];

const scopeLines = ({ kapsam, dikkat, toplamDikkat, dayanak, uyarilar }: ExecutiveSummaryDto): string[] => [
  `Kapsam: ${kapsam}`,
  ...(toplamDikkat > dikkat.length
    ? [`Dikkat maddelerinin en önemli ${dikkat.length} tanesi gösteriliyor (toplam ${toplamDikkat}).`]
    : []),
  ...(dayanak.length ? [`Dayanak: ${dayanak.join(' · ')}`] : []),
  ...uyarilar,
];
