/*
 * Shows when a draft was saved, what of it can't be taken over, and the ways to go on. It keeps no
 * state: the draft hook builds the pending object, and its resume function puts the stored entries
 * back. Starting over is left to the caller.
 */
import { HistoryIcon } from 'lucide-react';
import { formatDateTime } from '#shared/text/dates.ts';
import { Button } from '../primitives/button.tsx';
import type { PendingDraft } from './use-wizard-draft.ts';

interface Props {
  pending: PendingDraft;
  onStartOver(): void;
}

/** Offers what the user left half-way. Until he decides, the wizard waits. */
export function ResumeOffer({ pending: { savedAt, problem, resume }, onStartOver }: Props) {
  // When nothing of the draft can be used, resume is null and only 'Yeni başla' is drawn, with the
  // reason after the date. A null problem adds no text.
  return (
    <section
      data-wizard-resume
      aria-label="Yarım kalan giriş"
      className="flex flex-wrap items-center gap-x-4 gap-y-3 rounded-lg border border-info/30 bg-info-soft p-4"
    >
      <HistoryIcon aria-hidden className="size-5 shrink-0 text-info" />
      <div className="min-w-0 flex-1 basis-72">
        <p className="font-semibold">Bu sihirbazda yarım kalan girişiniz var</p>
        <p className="text-muted text-sm">
          {formatDateTime(savedAt)} tarihinde saklandı. {problem}
        </p>
      </div>
      <div className="flex gap-2">
        <Button variant="outline" onClick={onStartOver}>
          Yeni başla
        </Button>
        {resume && <Button onClick={resume}>Kaldığım yerden devam et</Button>}
      </div>
    </section>
  );
}
