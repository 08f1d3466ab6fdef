/*
 * Provides the common frame of the share dialogs and the form inside it. The dialog queries the
 * draft and the settings, shows a placeholder meanwhile, and then calls its `children` function
 * with both. That function draws the form, normally within `ShareForm`, which guards against a
 * second submit.
 */
import type { FormEvent, ReactNode } from 'react';
import type { ShareSettingsView } from '#shared/contracts/rapor/paylasim.ts';
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import type { ShareDraft } from '#shared/contracts/rapor/share.ts';
import { formatFileSize } from '#shared/text/display.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { Notice } from '../../form/notice.tsx';
import { QueryErrorNotice } from '../../messages/query-error-notice.tsx';
import { Button } from '../../primitives/button.tsx';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../primitives/dialog.tsx';
import { Skeleton } from '../../primitives/surface.tsx';
import { outdatedMark } from '../outdated-mark.ts';

export interface ShareProposal {
  draft: ShareDraft;
  /** Absent when they couldn't be read. */
  settings: ShareSettingsView | undefined;
}

interface Props {
  title: string;
  report: GeneratedReport;
  onClose(): void;
  /**
   * A function and not ready-made elements, so that the form is mounted only when there is a draft
   * to fill it with.
   */
  children(proposal: ShareProposal): ReactNode;
}

/** The frame of a share dialog; its form comes once the program has proposed the texts. */
export function ShareDialog({ title, report, onClose, children }: Props) {
  const { data: draft, error, refetch } = useApiQuery('paylasim.taslak', { reportId: report.id });
  // The form waits until this query has settled, because it reads the settings into its initial
  // state and wouldn't pick them up later. A failure isn't shown here: the form is drawn with
  // `settings` undefined and has to cope with that.
  const settings = useApiQuery('paylasim.ayarlar', {});
  const outdated = outdatedMark(report);
  // `open` is fixed, so the dialog is visible as long as it is mounted; the caller closes it by no
  // longer rendering it.
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent className="max-h-[calc(100vh-2rem)] max-w-xl overflow-y-auto">
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription className="wrap-anywhere">
            {report.fileName} · {formatFileSize(report.sizeBytes)}
          </DialogDescription>
        </DialogHeader>
        {outdated && <Notice tone="warning">{outdated.description}</Notice>}
        <QueryErrorNotice error={error} what="Paylaşım taslağı" onRetry={() => void refetch()} />
        {draft && !settings.isPending
          ? children({ draft, settings: settings.data })
          : !error && <Skeleton className="h-72" />}
      </DialogContent>
    </Dialog>
  );
}

interface FormProps {
  submitLabel: string;
  busy: boolean;
  /**
   * The result is ignored, so an async function fits; it has to handle its own failures.
   */
  onSubmit(): unknown;
  children: ReactNode;
}

export function ShareForm({ submitLabel, busy, onSubmit, children }: FormProps) {
  // React events bubble along the component tree, even out of a dialog's portal, so without
  // `stopPropagation` a form around the share menu would receive this submit as well. `busy` is
  // checked here because the button is only marked with `aria-disabled` and can still be clicked,
  // and Enter in a field submits too.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    event.stopPropagation();
    if (!busy) onSubmit();
  };
  return (
    <form noValidate aria-busy={busy} onSubmit={submit} className="grid gap-3">
      {children}
      <DialogFooter>
        <DialogClose asChild>
          <Button variant="outline">Vazgeç</Button>
        </DialogClose>
        <Button type="submit" aria-disabled={busy}>
          {busy ? 'Bekleyin…' : submitLabel}
        </Button>
      </DialogFooter>
    </form>
  );
}
