/*
 * Turns the Beneish view of a run into the finding to be recorded for it. The zone alone decides
 * whether there is one and how severe it is; the texts and the score are taken over from the view.
 */
import type { BeneishDto } from '#shared/contracts/oran/analiz-beneish.ts';
import type { BeneishZone } from '#shared/oran/beneish-zones.ts';
import type { FindingItem } from '../../bulgu/write.ts';
import type { FindingSeverity } from '../../db/schema/index.ts';

const ONEM_BENEISH: Readonly<Record<BeneishZone, FindingSeverity | null>> = {
  YUKSEK: 'yuksek',
  SINIRDA: 'orta',
  DUSUK: null,
};

/** None when the score says nothing; an empty list when it gives no cause for concern. */
export function beneishBulgusu(view: BeneishDto): FindingItem[] | null {
  const { available, zone, zoneLabel, zoneMeaning, limitations, thresholdSource, score, runId } = view;
  // This comes before the lookup, since without a zone there is no severity to look up.
  if (!available || !zone) return null;
  const severity = ONEM_BENEISH[zone];
  if (!severity) return [];
  // The key is the same for every run; only sourceRef names the run. Turkish lower-casing keeps
  // the dotted and dotless i apart in the title.
  return [
    {
      anahtar: 'beneish',
      severity,
      title: `Beneish M-skoru ${(zoneLabel ?? '').toLocaleLowerCase('tr')} bölgede`,
      description: `${zoneMeaning}\n${limitations}`,
      action:
        'Skoru yükselten kalemleri (Sağlık ve Güven Skoru ekranındaki "neden" listesi) ve tahakkuk kalitesini inceleyin; bu bir kanıt değil, inceleme göstergesidir.',
      basis: thresholdSource,
      figures: [{ label: 'M-skoru', figure: score }],
      sourceRef: `analysis_runs:${runId}#beneish`,
    },
  ];
}
