/*
 * Draws the stages of a customs file as a numbered list in the order given. The state of a stage
 * selects its icon, color, badge text and tone from one table; label and detail come from the
 * stage itself.
 */
import { CircleAlertIcon, CircleCheckIcon, CircleIcon, type LucideIcon } from 'lucide-react';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { Stage, StageState } from '#shared/tesvik/istisna/gumruk/evaluation.ts';

/**
 * The record type demands an entry for each StageState, so a new state fails to compile until its
 * look is given here.
 */
const LOOK: Readonly<Record<StageState, { icon: LucideIcon; color: string; label: string; tone: Tone }>> = {
  tamam: { icon: CircleCheckIcon, color: 'text-success', label: 'Tamam', tone: 'success' },
  eksik: { icon: CircleAlertIcon, color: 'text-warning', label: 'Eksik', tone: 'warning' },
  bekliyor: { icon: CircleIcon, color: 'text-muted', label: 'Bekliyor', tone: 'neutral' },
};

/** The road of a file from its project to its closing. */
export const StageList = ({ stages }: { stages: readonly Stage[] }) => (
  <ol aria-label="Gümrük aşamaları" className="grid divide-y rounded-lg border bg-surface">
    {stages.map(({ key, label, state, detail }, index) => {
      // Renamed to `stateLabel`, because `label` is already the name of the stage.
      const { icon: Icon, color, label: stateLabel, tone } = LOOK[state];
      return (
        <li key={key} className="flex items-start gap-3 px-4 py-2.5">
          <Icon aria-hidden className={`mt-0.5 size-4 shrink-0 ${color}`} />
          <div className="min-w-0 flex-1">
            <p className="font-medium">
              {index + 1}. {label}
            </p>
            <p className="text-muted text-sm">{detail}</p>
          </div>
          <StatusBadge label={stateLabel} tone={tone} />
        </li>
      );
    })}
  </ol>
);
