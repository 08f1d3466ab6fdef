/*
 * Shows the installed version, the result of the last check and the switch for the daily check,
 * and opens the update dialog when there is an offer. Page and dialog both read the
 * 'guncelleme.status' query, so the dialog needs nothing from here but its open state. The switch
 * shows the setting from that status rather than a local copy.
 */
import { useState } from 'react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { AyarlarKart } from '../yonetim/settings/settings-card.tsx';
import { SwitchRow } from '../yonetim/settings/switch-row.tsx';
import { CheckUpdatesButton } from './check-updates-button.tsx';
import { UpdateDialog } from './update-dialog.tsx';

/** The settings tab of the program's own updates. */
export function GuncellemelerBolumu() {
  const { data: status, error } = useApiQuery('guncelleme.status', {});
  // Held here because two places change it: the button that opens the dialog and the dialog's own
  // closing.
  const [open, setOpen] = useState(false);
  const update = useApiMutation('guncelleme.updateSettings', {
    // The message follows the setting in the answer, not the position that was clicked.
    onSuccess: ({ autoCheck }) =>
      notifySuccess(
        autoCheck ? 'Günlük güncelleme denetimi açıldı.' : 'Günlük güncelleme denetimi kapatıldı.',
      ),
    onError: notifyError,
  });
  // Only the switch gets this reason. Looking at an offer stays open to others, and the dialog's
  // download and install buttons ask for the same permission themselves.
  const reason = usePermission().reasonFor('edit', 'yonetim');
  // Tested before the missing data, because a failed first load has no status either and would
  // otherwise show the skeleton for good.
  if (error) return <QueryErrorNotice error={error} what="Güncelleme durumu" />;
  if (!status) return <Skeleton className="h-64" />;
  const { currentVersion, offer, lastCheckAt, lastMessage, autoCheck } = status;
  return (
    <div className="max-w-3xl">
      <AyarlarKart
        title={`Zevra ${currentVersion}`}
        badge={offer && <StatusBadge label={`Yeni sürüm: ${offer.version}`} tone="accent" />}
        description="Yeni sürüm yalnız siz onaylayınca indirilir ve kurulur; kayıtlarınız ve ayarlarınız korunur."
        helpTopic="yonetim-guncellemeler"
      >
        {lastCheckAt && (
          <p className="text-sm">
            <span className="text-muted">Son denetim {formatDateTime(lastCheckAt)}: </span>
            {lastMessage}
          </p>
        )}
        <div className="flex flex-wrap gap-2">
          {offer && <Button onClick={() => setOpen(true)}>Yeni sürümü incele</Button>}
          <CheckUpdatesButton />
        </div>
        <SwitchRow
          id="guncelleme-denetimi"
          label="Yeni sürümleri her gün denetle"
          description="Yeni bir sürüm bulununca bildirim merkezinde haber verilir."
          checked={autoCheck}
          disabled={update.isPending}
          disabledReason={reason}
          onChange={(on) => update.mutate({ autoCheck: on })}
        />
      </AyarlarKart>
      <UpdateDialog open={open} onOpenChange={setOpen} />
    </div>
  );
}
