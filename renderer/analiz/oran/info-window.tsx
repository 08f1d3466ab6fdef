/*
 * Opens a window that fetches the information of one ratio by its code, run and company, and shows
 * it as sections. The same data serves the copy button, which writes it as plain text. Until it
 * arrives the window already has a title from the caller's name, with placeholders as its body.
 */
import { CopyIcon } from 'lucide-react';
import { useRef } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { openScreen } from '#kit/page/open-screen.ts';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { copyWithTextarea } from '#kit/window/copy-with-textarea.ts';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import { ZvError } from '#shared/errors/zv-error.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { RatioInfoSections } from './info-sections.tsx';
import { ratioInfoPlainText } from './info-text.ts';

/** Whose value is told; without a run only the definition is. */
export interface RatioScope {
  runId?: string | null;
  companyId?: string | null;
}

interface Props extends RatioScope {
  code: string;
  name: string;
  onClose(): void;
}

export function RatioInfoWindow({ code, name, runId = null, companyId = null, onClose }: Props) {
  // Missing run and company become null through the defaults above, so the request has one form
  // for "no scope".
  const { data: info, error, refetch } = useApiQuery('analiz.oranBilgi', { code, runId, companyId });
  const body = useRef<HTMLDivElement>(null);

  const copy = () => {
    // Success is reported only when the data and the body element exist and the copy itself
    // returns true. Any other outcome leads to the message that tells how to copy by hand, which
    // works because the body's text is selectable.
    if (info && body.current && copyWithTextarea(ratioInfoPlainText(info), body.current))
      notifySuccess('Oran bilgisi panoya kopyalandı.');
    else
      notifyError(
        new ZvError('IC_HATA', 'Oran bilgisi panoya kopyalanamadı; metni seçip Ctrl+C ile kopyalayın.'),
      );
  };
  // Closes the window first, so that it does not stay over the screen being opened. The run
  // travels as a parameter to that screen.
  const openStatements = (calistirma: string) => {
    onClose();
    openScreen('/analiz/mali-tablolar', { calistirma });
  };
  const footer = (
    <>
      {runId && (
        <Button variant="outline" onClick={() => openStatements(runId)}>
          Mali tabloları aç
        </Button>
      )}
      <Button variant="outline" disabled={!info} onClick={copy}>
        <CopyIcon />
        Kopyala
      </Button>
      <Button onClick={onClose}>Kapat</Button>
    </>
  );
  // Any change of the open state closes the window, as it is rendered open for as long as it is
  // mounted. An error and older data can show together, while the placeholders appear only with
  // neither.
  return (
    <PencereCercevesi
      open
      onOpenChange={onClose}
      title={info?.name ?? name}
      description={
        info ? [info.groupLabel, info.context.runLabel].filter(Boolean).join(' · ') : 'Oran bilgisi'
      }
      size="lg"
      footer={footer}
    >
      <div ref={body} className="select-text">
        <QueryErrorNotice error={error} what="Oran bilgisi" onRetry={() => void refetch()} />
        {info ? <RatioInfoSections info={info} /> : !error && <Loading />}
      </div>
    </PencereCercevesi>
  );
}

/**
 * The blocks stand in for the sections and are announced as busy through the label.
 */
function Loading() {
  return (
    <section aria-label="Oran bilgisi yükleniyor" aria-busy className="grid gap-5">
      <Skeleton className="h-20" />
      <Skeleton className="h-52" />
      <Skeleton className="h-44" />
      <Skeleton className="h-36" />
    </section>
  );
}
