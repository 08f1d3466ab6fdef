/*
 * Tells why a saved incentive assessment gives no answer yet. The preview is reduced to one state,
 * and that state picks both the severity and the texts, so its names must exist in ONEM_TESVIK and
 * in TEXTS.
 */
import type { AssessmentPreview } from '#shared/tesvik/yatirim/yasam/assessment.ts';
import { type FindingItem, rated, type SeverityMap, satirlar } from './item.ts';

const ONEM_TESVIK: SeverityMap = { belirsiz: 'orta', eksik: 'dusuk' };

const TEXTS = {
  belirsiz: {
    title: 'teşvik uygunluğu belirsiz',
    action:
      'NACE kodunu faaliyet belgesiyle doğrulayıp işaretleyin; ardından değerlendirmeyi yeniden çalıştırın.',
  },
  eksik: {
    title: 'teşvik değerlendirmesi için girdiler eksik',
    action: 'Eksik girdileri tamamlayın; sonra program sonuçları ve katkı tutarı hesaplanır.',
  },
} as const;

/**
 * Region, minimum investment and each program's contribution may lack the same input; the Set
 * names it once, in the order first met.
 */
const missingInputsOf = ({ region, minimumInvestment, programs }: AssessmentPreview): string[] => [
  ...new Set(
    [region, minimumInvestment.entered, ...programs.map(({ contribution }) => contribution)].flatMap(
      ({ missing = [] }) => missing,
    ),
  ),
];

/** What keeps a saved assessment from giving an answer. */
export function tesvikBulgusu(id: string, title: string, preview: AssessmentPreview): FindingItem[] {
  const missing = missingInputsOf(preview);
  const open = preview.programs.some(({ outcome }) => outcome === 'belirsiz');
  // An uncertain outcome goes before missing inputs: one uncertain program and two missing inputs
  // give 'belirsiz' with severity 'orta', and both inputs still appear in the description.
  const state = open ? 'belirsiz' : missing.length ? 'eksik' : null;
  if (!state) return [];
  return rated(ONEM_TESVIK, state, {
    anahtar: `tesvik:${id}`,
    title: `${title}: ${TEXTS[state].title}`,
    description: satirlar(preview.headline, ...missing, ...preview.gate.missing),
    action: TEXTS[state].action,
    basis: '9903 sayılı Karar uygunluk değerlendirmesi ve NACE kapısı.',
    sourceRef: `incentive_assessments:${id}`,
  });
}
