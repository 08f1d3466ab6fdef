/*
 * Draws a finished evaluation, from its headline down to the disclaimer, without computing or
 * fetching anything. `EvaluationView` sets the tone of the headline by level, lists what the NACE
 * gate still lacks and gives each programme a card through `Program`. The gate's verdict is handed
 * to every card, because a card needs it to explain why its outcome differs from what the engine
 * said.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { CardSection } from '#kit/form/card-section.ts';
import { NoteList } from '#kit/form/note-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import type { NoticeTone } from '#kit/page/notice-look.ts';
import type { YasamOnizlemesi } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import type { IncentiveLevel } from '#shared/tesvik/yatirim/belge/evaluate.ts';
import { ELIGIBILITY_OUTCOME_LABELS } from '#shared/tesvik/yatirim/uygunluk/evaluate.ts';
import { OutcomeBadge } from '../../uygunluk/result-view.tsx';

/**
 * Typed as a full record, so a new level does not compile until it has a tone here.
 */
const LEVEL_TONES: Readonly<Record<IncentiveLevel, NoticeTone>> = {
  risk: 'danger',
  dikkat: 'warning',
  iyi: 'info',
};
/**
 * Caps the reasons on each card. Of five reasons the first three are drawn, so their order in the
 * evaluation decides what is seen.
 */
const SHOWN_REASONS = 3;

interface ProgramProps {
  /**
   * Filled from `gate.allowed`, which is one value for the whole evaluation and not a finding on
   * this programme.
   */
  program: YasamOnizlemesi['programs'][number];
  /** The activity code is certain enough to call anything eligible. */
  codeIsCertain: boolean;
}

/**
 * Shows the rates and amounts as they arrive. The extra paragraph needs both an outcome of
 * `belirsiz` and a closed gate: with the gate open, an uncertain outcome has another cause, and
 * blaming the NACE code would mislead.
 */
function Program({ program, codeIsCertain }: ProgramProps) {
  const { name, outcome, engineOutcome, contributionRate, contribution, reasons } = program;
  return (
    <CardSection title={name} actions={<OutcomeBadge outcome={outcome} />}>
      <p className="flex flex-wrap items-center gap-x-1 text-sm">
        Katkı oranı: <Figure value={contributionRate} decimals={0} align="left" /> · Katkı tutarı:{' '}
        <Figure value={contribution} align="left" />
      </p>
      {outcome === 'belirsiz' && !codeIsCertain && (
        <p className="text-sm text-warning">
          Motor bu program için “{ELIGIBILITY_OUTCOME_LABELS[engineOutcome]}” dedi; NACE doğrulanmadığı için
          otomatik uygunluk verilmedi.
        </p>
      )}
      <div className="text-sm">
        <BulletList items={reasons.slice(0, SHOWN_REASONS)} emptyText="" />
      </div>
    </CardSection>
  );
}

/** What a planned investment could get, programme by programme. */
export const EvaluationView = ({ evaluation }: { evaluation: YasamOnizlemesi }) => (
  <div className="grid grid-cols-1 gap-4">
    <Notice tone={LEVEL_TONES[evaluation.level]}>{evaluation.headline}</Notice>
    <NoteList tone="warning" notes={evaluation.gate.missing} />
    <div className="grid grid-cols-[repeat(auto-fill,minmax(20rem,1fr))] gap-4">
      {evaluation.programs.map((program) => (
        <Program key={program.program} program={program} codeIsCertain={evaluation.gate.allowed} />
      ))}
    </div>
    <p className="flex flex-wrap items-center gap-x-1">
      Asgari yatırım tutarı: <Figure value={evaluation.minimumInvestment.required} align="left" /> · Girilen:{' '}
      <Figure value={evaluation.minimumInvestment.entered} align="left" />
    </p>
    <NoteList notes={evaluation.warnings} />
    <Disclaimer text={evaluation.disclaimer} />
  </div>
);
