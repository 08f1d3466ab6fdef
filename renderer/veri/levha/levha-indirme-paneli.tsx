/*
 * Follows tax plates from their download to their codes on the company cards. A light status query
 * is polled, and the table is fetched again when the status reports a different number of plates.
 * The table feeds usePlateApproval, whose state the rows, the buttons and the outcome share. After
 * an approval that state is frozen: the outcome takes the place of the buttons until the user
 * returns to the remaining plates.
 */
import { useEffect, useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type { LevhaOturumDurumu } from '#shared/contracts/belge/levha-oturum.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ApprovalOutcome, ApproveButton } from './approval-step.tsx';
import { PlateRows } from './plate-rows.tsx';
import { PortalBar } from './portal-bar.tsx';
import { type PlateApproval, usePlateApproval } from './use-plate-approval.ts';

/** Downloads happen in another window, and a scan may be read long after that one is closed. */
const STATUS_EVERY_MS = 1500;

/** The plates that the user downloads from the portals, until their activity codes stand on the company cards. */
export function LevhaIndirmePaneli() {
  // Polling has to go on while the panel is shown, since plates arrive without any action on this
  // screen.
  const status = useApiQuery('levhaOturum.durum', {}, { refetchInterval: STATUS_EVERY_MS });
  const table = useApiQuery('levhaOturum.tablo', {});
  const approval = usePlateApproval(table.data);
  const { data: durum } = status;
  const { refetch } = table;
  // Tells whether the table lags behind the status, as a time rather than a boolean. With 3 plates
  // caught and 2 in the table it is the time of the last status answer, which moves on with the
  // next poll and so triggers another refetch. A plain true would stay the same and trigger just
  // one. Once the counts agree it is 0 and the refetching ends.
  const behind =
    durum && table.data && durum.yakalanan !== table.data.sayilar.toplam ? status.dataUpdatedAt : 0;
  // Depends on refetch rather than on the whole query result, so that a new result object alone
  // does not start another fetch.
  useEffect(() => {
    if (behind) void refetch();
  }, [behind, refetch]);

  // The status is looked at first. The retry repeats the query that failed; should the other one
  // have failed too, its error shows next.
  const failed = [status, table].find(({ error }) => error);
  if (failed)
    return (
      <QueryErrorNotice error={failed.error} what="Levha tablosu" onRetry={() => void failed.refetch()} />
    );
  // Both answers are needed before anything is drawn, as the bar reads the status and the lists
  // read the table.
  if (!durum || !table.data) return <Skeleton className="h-48" />;
  // The assessment is hidden while the table is frozen, since it describes the current downloads
  // and not the outcome on screen. The row table and its buttons disappear together when there are
  // no rows; refusals and companies without a plate remain.
  return (
    <div className="grid gap-4 *:min-w-0">
      <PortalBar durum={durum} />
      {!approval.frozen && <Assessment {...durum.degerlendirme} />}
      {approval.rows.length > 0 && (
        <>
          <PlateRows approval={approval} />
          <TableActions approval={approval} />
        </>
      )}
      <div className="grid gap-2 border-t pt-3 *:min-w-0">
        <Refusals reddedilen={durum.reddedilen} />
        <CompaniesWithoutPlate {...table.data} />
        <Ayrinti baslik="Levha alınan adresler">
          <p className="text-muted text-sm">
            {durum.izinliAlanlar.join(', ')}. {durum.sinamaNotu}
          </p>
        </Ayrinti>
      </div>
    </div>
  );
}

/**
 * Joins the next steps to the verdict as running text, while the points to watch get a list of
 * their own. With role status, changes that arrive through polling are announced to screen
 * readers.
 */
function Assessment({ yargi, dikkat, yolGosterme }: LevhaOturumDurumu['degerlendirme']) {
  return (
    <div role="status" className="grid gap-1 rounded-md border bg-sunken px-3 py-2 text-sm">
      <p>
        <span className="font-medium">{yargi}</span> {yolGosterme.join(' ')}
      </p>
      {dikkat.length > 0 && <BulletList items={dikkat} emptyText="" />}
    </div>
  );
}

/**
 * Has two faces: before an approval the buttons to clear or approve, afterwards the outcome with
 * the way back.
 */
function TableActions({ approval }: { approval: PlateApproval }) {
  const [asking, setAsking] = useState(false);
  // The approval starts over only after the clearing has succeeded; on an error the ticks stay as
  // they were.
  const clear = useApiMutation('levhaOturum.tabloyuTemizle', {
    onSuccess: approval.startOver,
    onError: notifyError,
  });
  // The presence of an outcome decides, so thaw has to remove it for the buttons to return.
  if (approval.onay)
    return (
      <>
        <ApprovalOutcome onay={approval.onay} />
        {/* Takes over the focus of the button that is gone, and so brings the outcome into view. */}
        <Button autoFocus variant="outline" className="justify-self-end" onClick={approval.thaw}>
          Kalan levhalara dön
        </Button>
      </>
    );
  // Clearing asks first, because it also drops plates that were not approved. It is disabled while
  // an approval is being written.
  return (
    <div className="flex flex-wrap items-center justify-end gap-2">
      <p className="mr-auto text-muted text-sm">
        {approval.secili.size > 0 && `${approval.secili.size} levha seçili. `}Onaylamadığınız hiçbir şey
        yazılmaz.
      </p>
      <ActionButton
        permission="import"
        module="yonetim"
        variant="outline"
        disabled={approval.busy}
        onClick={() => setAsking(true)}
      >
        Tabloyu temizle
      </ActionButton>
      <ApproveButton approval={approval} />
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title="Tablo temizlensin mi?"
        description="Onaylamadığınız levhalar tablodan çıkar; gerekirse yeniden indirirsiniz. Şirket kartları değişmez."
        confirmLabel="Temizle"
        destructive
        onConfirm={() => clear.mutate({})}
      />
    </div>
  );
}

/**
 * Shows the downloads that were turned away, with time and reason. The block opens unfolded, so
 * that a refusal is noticed, and vanishes when the list is empty.
 */
function Refusals({ reddedilen }: Pick<LevhaOturumDurumu, 'reddedilen'>) {
  const clear = useApiMutation('levhaOturum.redleriTemizle', { onError: notifyError });
  if (!reddedilen.length) return null;
  return (
    <Ayrinti baslik={`Alınmayan indirmeler (${reddedilen.length})`} acik>
      <div className="grid justify-items-start gap-2">
        <PlainTable caption="Alınmayan indirmeler" headers={['Zaman', 'Dosya', 'Neden']} className="w-full">
          {reddedilen.map(({ zaman, dosyaAdi, neden }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be refused twice in one moment
            <tr key={index}>
              <td className="whitespace-nowrap tabular-nums">{formatDateTime(zaman)}</td>
              <td className="wrap-anywhere">{dosyaAdi ?? EMPTY_VALUE}</td>
              <td>{neden}</td>
            </tr>
          ))}
        </PlainTable>
        <ActionButton
          permission="import"
          module="yonetim"
          variant="ghost"
          size="sm"
          onClick={() => clear.mutate({})}
        >
          Listeyi temizle
        </ActionButton>
      </div>
    </Ayrinti>
  );
}

/**
 * Returns a fragment so that its parts become direct items of the caller's grid. That is what lets
 * order-first lift the note on missing tax numbers above the refusals, although it is written
 * last.
 */
function CompaniesWithoutPlate({ eksikLevhali, vknYokFirmaSayisi }: OperationOutput<'levhaOturum.tablo'>) {
  return (
    <>
      {eksikLevhali.length > 0 && (
        <Ayrinti baslik={`Levhası indirilmemiş şirketler (${eksikLevhali.length})`}>
          <ul className="grid gap-1 text-sm">
            {eksikLevhali.map(({ key, ad, vkn }) => (
              <li key={key}>
                {ad} <span className="text-muted tabular-nums">{vkn}</span>
              </li>
            ))}
          </ul>
        </Ayrinti>
      )}
      {vknYokFirmaSayisi > 0 && (
        <p className="order-first text-muted text-sm">
          {vknYokFirmaSayisi} şirketin kartında vergi numarası yok; numara yazılana kadar levhaları eşleşmez.
        </p>
      )}
    </>
  );
}
