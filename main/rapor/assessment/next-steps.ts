import { adimOlustur, hedef } from '#shared/rapor/degerlendirme/items.ts';
import type { GuidanceStep } from '#shared/rapor/degerlendirme/summary.ts';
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

/** The first steps of the report's tables, each leading to the screen; a step may belong to a stage. */
export const sonrakiAdimYolu = ({ sections }: ReportDocument, route: string): GuidanceStep[] =>
  sections
    .filter((section) => section.type === 'table' && section.heading === NEXT_STEPS)
    .flatMap((section) => ('rows' in section ? section.rows.slice(0, MOST_STEPS) : []))
    .flatMap(({ step, stage }) => {
      if (typeof step !== 'string' || !step) return [];
      const [text, referans] = typeof stage === 'string' ? [`${stage}: ${step}`, stage] : [step, NEXT_STEPS];
      return [adimOlustur(text, { hedef: hedef(route, { referans }) })];
    });
