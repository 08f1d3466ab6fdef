import {
  CLOSING_CHECKLIST_STATUS_LABELS,
  type ClosingCode,
  type ClosingStatus,
} from '#shared/kapanis/closing-checklist.ts';
import { type Figure, missing } from '#shared/money/figure.ts';
import type { SourceRef } from '#shared/money/source-ref.ts';
import type { ChecklistItem } from './records.ts';
import { CLOSING_CHECKLIST_BASIS, CLOSING_CHECKLIST_TITLES } from './texts.ts';

export interface Impact {
  label: string;
  figure: Figure;
}

type Finding = Pick<ChecklistItem, 'message' | 'recommendation' | 'evidence'> & { impact?: Impact };

/** Makes the items of one code from what its rule has found. */
export const itemOf =
  (code: ClosingCode) =>
  (status: ClosingStatus, { impact, ...finding }: Finding): ChecklistItem => ({
    code,
    title: CLOSING_CHECKLIST_TITLES[code],
    status,
    statusLabel: CLOSING_CHECKLIST_STATUS_LABELS[status],
    basis: CLOSING_CHECKLIST_BASIS[code],
    ...finding,
    impact: impact?.figure ?? null,
    impactLabel: impact?.label ?? null,
  });

/** An amount that takes more than a trial balance to tell. */
export const unknownAmount = (note: string, sources: readonly SourceRef[], lacking: string): Figure =>
  missing(note, sources, [lacking], 'para');
