/*
 * Lets the user check the official feed for a parameter package, preview it and import it. The
 * steps run in order: a check can reveal a package, downloading it yields a preview with a token,
 * and applying sends that token back. The middle of the dialog shows the preview when there is one
 * and otherwise the feed's facts, sources and settings. One problem text is shared by all steps
 * and cleared when the next one starts.
 */
import { useState } from 'react';
import { CheckField, SelectField } from '#kit/fields/controlled-fields.tsx';
import { FactList } from '#kit/fields/fact-list.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { errorMessage } from '#kit/messages/error-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { DialogFooter } from '#kit/primitives/dialog.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { FeedView, RemotePackage } from '#shared/contracts/parametre/paket.ts';
import { formatDate, formatDateTime, formatDateTR } from '#shared/text/dates.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { alreadyImportedText, PackagePreviewView } from './package-preview.tsx';

export function BeslemeDiyalogu({ onClose }: { onClose(): void }) {
  const [problem, setProblem] = useState<string | null>(null);
  // Drives both the facts shown and whether the download button is enabled.
  const feed = useApiQuery('uyum.parametreBeslemeDurumu', {});
  // Besides showing the error, this reloads the feed state, so the facts don't keep showing what
  // held before the failed step.
  const onError = (error: Error) => {
    setProblem(errorMessage(error));
    void feed.refetch();
  };
  // A check can succeed as a request and still bring bad news. Only "guncel" and "yeni_paket"
  // count as success; any other status puts its message in the problem notice.
  const check = useApiMutation('uyum.parametreBeslemeDenetle', {
    onSuccess: ({ status, message }) =>
      status === 'guncel' || status === 'yeni_paket' ? notifySuccess(message) : setProblem(message),
    onError,
  });
  // Calls the same endpoint as apply but as a separate mutation, so the preview and the import
  // result are held apart, each with its own pending state.
  const download = useApiMutation('uyum.parametreBeslemeIceAktar', { onError });
  // The result can be absent from the answer, in which case no success message is shown.
  const apply = useApiMutation('uyum.parametreBeslemeIceAktar', {
    onSuccess: ({ result }) =>
      result &&
      notifySuccess(
        `Paket ${result.package.version} içe aktarıldı: ${result.addedParameters} yeni sürüm, ${result.addedCalendar} takvim kalemi.`,
      ),
    onError,
  });
  // Wraps a step so that an old problem is gone before it begins; otherwise a failure from an
  // earlier attempt would stay on screen beside a later success.
  const start = (step: () => void) => () => {
    setProblem(null);
    step();
  };
  const result = apply.data?.result;
  // Once an import has a result, its preview is dropped, and with it the apply button, so the same
  // token isn't offered a second time.
  const preview = result ? undefined : download.data?.preview;
  // Any running step disables all three buttons, which keeps a check or a new download from
  // overlapping an import.
  const busy = check.isPending || download.isPending || apply.isPending;
  return (
    <WideDialog
      dirty={false}
      open
      onOpenChange={onClose}
      title="Resmî kaynaklardan güncelle"
      description="Resmî kaynaklardan derlenen imzalı parametre paketleri buradan denetlenir ve içe aktarılır."
    >
      <QueryErrorNotice error={feed.error} what="Besleme durumu" onRetry={feed.refetch} />
      {problem && <Notice tone="danger">{problem}</Notice>}
      {result && (
        <Notice>
          Paket {result.package.version}: {result.addedParameters} sürüm ve {result.addedCalendar} takvim
          kalemi eklendi; {result.skippedParameters} sürüm zaten vardı, {result.conflicts} çakışma eklenmedi.
        </Notice>
      )}
      {preview ? <PackagePreviewView preview={preview} /> : feed.data && <FeedFacts view={feed.data} />}
      <DialogFooter>
        <ActionButton
          variant="outline"
          permission="edit"
          module="uyum"
          disabled={busy}
          onClick={start(() => check.mutate({}))}
        >
          {check.isPending ? 'Denetleniyor…' : 'Şimdi denetle'}
        </ActionButton>
        <ActionButton
          variant={preview ? 'outline' : 'default'}
          permission="approveParameter"
          module="uyum"
          disabled={busy}
          disabledReason={feed.data?.updateAvailable ? null : 'Bekleyen yeni paket yok; önce denetleyin.'}
          onClick={start(() => {
            // Clears the previous import's result first. If it stayed, the line that derives the
            // preview would keep giving undefined and the newly downloaded package would never be
            // shown.
            apply.reset();
            // "onizle" asks for the preview; the import itself comes with "uygula" and the token
            // from that preview.
            download.mutate({ step: 'onizle' });
          })}
        >
          {download.isPending ? 'İndiriliyor…' : 'İndir ve içe aktar'}
        </ActionButton>
        {preview && (
          <ActionButton
            disabled={busy}
            disabledReason={alreadyImportedText(preview)}
            onClick={start(() => apply.mutate({ step: 'uygula', token: preview.token }))}
          >
            Uygula
          </ActionButton>
        )}
      </DialogFooter>
    </WideDialog>
  );
}

/**
 * Each missing value gets its own wording, so a feed that was never checked still reads sensibly.
 * The source list appears only when a remote package is known, while the settings are there
 * regardless.
 */
function FeedFacts({ view }: { view: FeedView }) {
  const { installedVersion, lastCheckAt, nextCheckAt, remote } = view;
  return (
    <>
      <FactList
        items={{
          'Kurulu paket': installedVersion
            ? `${installedVersion} (${formatDate(view.installedAt)})`
            : 'Yok (yerleşik başlangıç seti)',
          'Son denetim': lastCheckAt ? formatDateTime(lastCheckAt) : 'Henüz denetlenmedi',
          'Sonraki denetim': nextCheckAt ? `En geç ${formatDate(nextCheckAt)}` : 'İlk fırsatta',
          'Dış bağlantı': view.networkEnabled ? 'Açık' : 'Kapalı',
          'Son durum': view.lastMessage,
          'Sunucudaki paket':
            remote &&
            `${remote.version} (${formatDate(remote.publishedAt)}): ${remote.parameterCount} parametre sürümü, ${remote.calendarCount} takvim kalemi`,
          'Paket notu': remote?.notes,
        }}
      />
      {remote && <SourceList sources={remote.sources} />}
      <FeedSettings view={view} />
    </>
  );
}

/**
 * Offers a button only for sources marked official; the others are listed with a note that the
 * program won't open them.
 */
function SourceList({ sources }: Pick<RemotePackage, 'sources'>) {
  // Opening goes through a mutation that is given the address, rather than a plain link. The one
  // mutation serves all rows, so each button is disabled while any source is being opened.
  const open = useApiMutation('uyum.parametreKaynakAc', { onError: notifyError });
  return (
    <ul data-testid="besleme-kaynaklar" className="grid gap-2 text-sm">
      {sources.map(({ title, url, date, official, institution }) => (
        <li key={url + title} className="flex items-center justify-between gap-4">
          <div className="min-w-0">
            {title}
            <div className="text-muted text-xs">
              {institution ?? 'Resmî kaynak alanı dışında'} · {date ? formatDateTR(date) : 'tarih yazılmamış'}
            </div>
          </div>
          {official ? (
            <Button
              size="sm"
              variant="outline"
              disabled={open.isPending}
              onClick={() => open.mutate({ url })}
            >
              Kaynağı aç
            </Button>
          ) : (
            <span className="text-muted text-xs">Resmî alan değil; program açmaz.</span>
          )}
        </li>
      ))}
    </ul>
  );
}

/**
 * Saves on each change, with no separate save button. The whole settings object is sent with one
 * field replaced, so changing the interval leaves automatic import as it was.
 */
function FeedSettings({ view: { settings, intervalOptions } }: { view: FeedView }) {
  // Null means the user may change the settings. Otherwise the reason locks both fields and
  // replaces the checkbox hint.
  const blocked = usePermission().reasonFor('approveParameter', 'uyum');
  const save = useApiMutation('uyum.parametreBeslemeAyarKaydet', { onError: notifyError });
  // Locked during a save as well, because a second change would be spread over settings that may
  // not yet include the first.
  const disabled = save.isPending || blocked !== null;
  // The select works with strings, so 7 days becomes "7" for the field and Number turns the choice
  // back into 7 before saving.
  return (
    <div className="grid items-center gap-4 border-t pt-4 sm:grid-cols-2">
      <SelectField
        label="Denetim aralığı"
        hint="Her yeni ayda aralık beklenmeden denetlenir."
        value={String(settings.intervalDays)}
        options={intervalOptions.map((days) => ({ value: String(days), label: `${days} gün` }))}
        disabled={disabled}
        onChange={(days) => save.mutate({ ...settings, intervalDays: Number(days) })}
      />
      <CheckField
        label="Yeni paketi sormadan içe aktar"
        hint={blocked ?? 'Kaynağı yazılı değerler hemen yürürlüğe girer.'}
        checked={settings.autoImport}
        disabled={disabled}
        onChange={(autoImport) => save.mutate({ ...settings, autoImport })}
      />
    </div>
  );
}
