import { adimOlustur, hedef } from '#shared/rapor/degerlendirme/items.ts';
import type { GuidanceStep, SummaryTarget } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, TableSection } from '#shared/rapor/document.ts';

const NEXT_STEPS = 'Sonraki adımlar';
const MOST_STEPS = 5;

/** The steps that a report asks of its reader; its general evaluation starts with them. */
export const nextStepsSection = (steps: readonly string[]): TableSection => ({
  type: 'table',
  heading: NEXT_STEPS,
  columns: [{ key: 'step', label: 'Adım' }],
  rows: steps.map((step) => ({ step })),
});

export const stagedStepsSection = (steps: readonly { stage: string; step: string }[]): TableSection => ({
  type: 'table',
  heading: NEXT_STEPS,
  columns: [
    { key: 'stage', label: 'Aşama', weight: 1.2 },
    { key: 'step', label: 'Adım', weight: 3 },
  ],
  rows: [...steps],
});

const PARAMETERS_SCREEN = '/uyum/yasal-parametreler';

/** Where a sentence of the report is dealt with: as it says itself, else at its own place, else on the report's screen. */
export function placeOf(
  text: string,
  { places }: Pick<ReportDocument, 'places'>,
  rest: SummaryTarget,
): SummaryTarget | undefined {
  if (text.includes('Parametreler ekranı')) return hedef(PARAMETERS_SCREEN);
  if (!places) return rest;
  return places[text] && { ...places[text], referans: rest.referans };
}

/** The first steps of the report's tables, each leading to its place; a step may belong to a stage. */
export const sonrakiAdimYolu = (document: ReportDocument, route: string): GuidanceStep[] =>
  document.sections
    .filter((section) => section.type === 'table' && section.heading === NEXT_STEPS)
    .flatMap((section) => ('rows' in section ? section.rows.slice(0, MOST_STEPS) : []))
    .flatMap(({ step, stage }) => {
      if (typeof step !== 'string' || !step) return [];
      const [text, referans] = typeof stage === 'string' ? [`${stage}: ${step}`, stage] : [step, NEXT_STEPS];
      const place = placeOf(step, document, hedef(route, { referans }));
      return [adimOlustur(text, place && { hedef: place })];
    });
