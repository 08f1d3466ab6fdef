/*
 * Lists what has to be prepared for E-TUYS and lets the user mark each item as ready. A mark is
 * stored as a lifecycle event of the certificate that carries the code of the item. What is ready,
 * and how many, is read from the view and not kept here, so an item changes only when the view is
 * loaded again.
 */
import { CheckIcon } from 'lucide-react';
import { Notice } from '#kit/form/notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { YasamDongusu } from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { CLOSED_CERTIFICATE } from '../forms.ts';
import { StageBadge } from '../stage-badge.tsx';

/** What has to be ready for the ministry's system, to which the program has no connection. */
export function EtuysPanel({ view: { certificate, etuys } }: { view: YasamDongusu }) {
  // One pending flag for the whole list: while one mark is being saved, the buttons of all the
  // items are disabled.
  const { mutateAsync, isPending } = useApiMutation('tesvikYasam.eventAdd');
  // Waits for the save before it reports success, so the message never appears for a mark that
  // failed.
  const markReady = async ({ code, title }: YasamDongusu['etuys']['items'][number]) => {
    try {
      // The event form leaves this kind out, so these marks are made here. The item code ties the
      // event to its item, and the events panel finds the title by it. The date is the user's
      // local day: at 01:00 in Türkiye the UTC date would still be the day before.
      await mutateAsync({
        companyId: certificate.companyId,
        certificateId: certificate.id,
        kind: 'etuys_hazir',
        eventDate: localDateIso(new Date()),
        itemCode: code,
      });
      notifySuccess(
        `"${title}" hazır olarak işaretlendi; bu yalnız sizin hazırlık notunuzdur, E-TUYS'a bir şey gönderilmedi.`,
      );
    } catch (error) {
      // The click handler doesn't wait for this function, so an error that isn't caught here would
      // be an unhandled rejection and the user would see nothing.
      notifyError(error);
    }
  };
  // An item that is ready shows its mark in place of the button, with the date if there is one. On
  // a cancelled certificate the button stays visible but gives the reason why it is disabled.
  return (
    <div className="grid grid-cols-1 gap-4">
      <Notice>{etuys.note}</Notice>
      <p className="font-medium">
        {etuys.readyCount} / {etuys.total} madde hazır olarak işaretlendi.
      </p>
      <ol className="grid divide-y rounded-lg border bg-surface">
        {etuys.items.map((item, index) => (
          <li key={item.code} className="flex flex-wrap items-center gap-x-6 gap-y-2 px-4 py-3">
            <div className="grid min-w-0 flex-1 basis-80 gap-1">
              <div className="flex flex-wrap items-center gap-2">
                <span className="font-medium">
                  {index + 1}. {item.title}
                </span>
                <StageBadge status={item.stageStatus} />
              </div>
              <p className="text-sm">Hazırlanacak: {item.prepare}</p>
              <p className="text-muted text-sm">Sizin adımınız: {item.userStep}</p>
            </div>
            {item.ready ? (
              <span className="flex items-center gap-1 text-sm text-success">
                <CheckIcon aria-hidden className="size-4" />
                Hazır{item.readyDate && ` (${formatDateTR(item.readyDate)})`}
              </span>
            ) : (
              <ActionButton
                variant="outline"
                size="sm"
                permission="create"
                module="tesvik"
                disabledReason={certificate.status === 'iptal' ? CLOSED_CERTIFICATE : null}
                disabled={isPending}
                onClick={() => void markReady(item)}
              >
                Hazır olarak işaretle
              </ActionButton>
            )}
          </li>
        ))}
      </ol>
    </div>
  );
}
