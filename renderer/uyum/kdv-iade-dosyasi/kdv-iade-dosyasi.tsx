/*
 * Prepares the lists of a VAT refund claim on request, shows them and exports them as a file.
 * KdvIadeDosyasi makes sure there is a company, Package holds the state and the queries, and
 * Contents only draws the answer. Nothing is fetched until the user asks for the file; from then
 * on the chosen ledger is part of the request, so another choice asks for a new file. Export sends
 * that same request, which keeps the downloaded file in step with the ledger picked on screen.
 */
import { type ComponentProps, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { MoneyCell } from '#kit/figures/money-cell.tsx';
import { NoteList } from '#kit/form/note-list.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { IADE_DURUM_ADLARI, type IadeDurumu } from '#shared/beyanname/kdv-iade/definitions.ts';
import type { IadeDosyasiDto } from '#shared/contracts/beyanname/kdv-iade-dosya.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { dateRangeOf } from '../../veri/efatura/date-range.ts';
import { RefundList } from './refund-list.tsx';

/**
 * Hides the global fetch type of the same name within this module.
 */
type Request = OperationInput<'kdvIadeDosya.hazirla'>;

/**
 * The Record type demands a tone for each IadeDurumu, so a new state fails type checking until it
 * is added here.
 */
const TONES: Readonly<Record<IadeDurumu, Tone>> = {
  hazir: 'success',
  dogrulanmali: 'warning',
  eksik: 'danger',
};
/**
 * The first entry is the value sent as bicim, the second the button label; the buttons follow this
 * order.
 */
const FORMATS = [
  ['xlsx', 'Excel'],
  ['pdf', 'PDF'],
  ['docx', 'Word'],
] as const;

/** The lists of a refund claim from the company's invoices, beside the analysis of that claim. */
export function KdvIadeDosyasi({
  companyId,
  ...claim
}: Omit<Request, 'companyId'> & { companyId: string | null | undefined }) {
  if (!companyId)
    return (
      <ScopeNeeded description="KDV iade dosyası şirketin faturalarından hazırlanır. Üst çubuktan şirketi seçin." />
    );
  // The key remounts Package when the company changes. Without it the next company would inherit
  // asked, and with it a query nobody asked for, as well as a ledger id that belongs to the
  // previous one.
  return <Package key={companyId} request={{ companyId, ...claim }} />;
}

function Package({ request: claim }: { request: Request }) {
  // Enables the query and swaps the prepare button for the export buttons. Nothing sets it back to
  // false, so only a remount returns the card to its first state.
  const [asked, setAsked] = useState(false);
  const [muavinBatchId, setLedger] = useState('');
  // The select works with strings, while the request expresses no choice as null. That is the case
  // labelled "Dönemin muavinleri", where the ledgers of the period are used.
  const request = { ...claim, muavinBatchId: muavinBatchId || null };
  const { data, error, refetch } = useApiQuery('kdvIadeDosya.hazirla', request, { enabled: asked });
  const save = useApiMutation('kdvIadeDosya.disaAktar', {
    // An export can resolve with a status other than ok, and then no file name is announced. A
    // rejected call goes to notifyError instead.
    onSuccess: (answer) => answer.status === 'ok' && notifySuccess(`${answer.report.fileName} kaydedildi.`),
    onError: notifyError,
  });
  // One mutation serves all three formats, so a running export disables every button, and
  // save.variables tells which of them was pressed. If PDF is being written, Excel and Word keep
  // their labels and PDF reads "Hazırlanıyor…". Without data the buttons are disabled as well, so
  // a file can't be exported before it has been shown.
  const exportButtons = FORMATS.map(([bicim, label]) => (
    <ActionButton
      key={bicim}
      size="sm"
      variant="outline"
      permission="export"
      module="uyum"
      disabled={save.isPending || !data}
      onClick={() => save.mutate({ girdi: request, bicim, openAfter: true })}
    >
      {save.isPending && save.variables.bicim === bicim ? 'Hazırlanıyor…' : label}
    </ActionButton>
  ));
  // After the request the body has three outcomes: the error notice with a retry, a skeleton while
  // there is no data, or the contents. An error hides contents even if older data is still there.
  return (
    <Card
      title="KDV iade dosyası"
      description={
        data
          ? `${data.turAdi} · ${data.donem}`
          : 'İndirilecek KDV, satış ve yüklenilen KDV listeleri kayıtlı faturalardan hazırlanır.'
      }
      actions={
        asked ? (
          <div className="flex gap-2">{exportButtons}</div>
        ) : (
          <ActionButton size="sm" permission="read" module="uyum" onClick={() => setAsked(true)}>
            Dosyayı hazırla
          </ActionButton>
        )
      }
    >
      <QueryErrorNotice error={error} what="KDV iade dosyası" onRetry={() => void refetch()} />
      {asked && <LedgerChoice companyId={claim.companyId} value={muavinBatchId} onChange={setLedger} />}
      {asked && !error && (data ? <Contents file={data} /> : <Skeleton className="h-48" />)}
    </Card>
  );
}

/** With which ledger the list is compared, for who has several. */
function LedgerChoice({
  companyId,
  ...field
}: { companyId: string } & Pick<ComponentProps<typeof SelectField>, 'value' | 'onChange'>) {
  const { data } = useApiQuery('mutabakat.muavinler', { companyId });
  // Renders nothing while the list loads and for a company with fewer than two ledgers, where
  // there is nothing to choose between and the request keeps its null.
  if (!data || data.muavinler.length < 2) return null;
  return (
    <SelectField
      label="191 karşılaştırmasının muavini"
      emptyLabel="Dönemin muavinleri"
      {...field}
      options={data.muavinler.map((ledger) => ({
        value: ledger.id,
        label: `${ledger.label} (${dateRangeOf(ledger)})`,
      }))}
    />
  );
}

function Contents({ file }: { file: IadeDosyasiDto }) {
  // durum is renamed because the rows of the document index below bring a durum of their own. When
  // the comparison is eksik the three figures are left out, while aciklama still appears in the
  // notes at the end.
  const { listeKdv, muavin191, fark, aciklama, durum: ledgerState } = file.muavinKarsilastirma;
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <NoteList tone="warning" notes={file.uyarilar.map(({ ileti }) => ileti)} />
      <PlainTable
        caption="Belge dizini"
        headers={['Liste', 'Durum', 'Kayıt', 'Toplam']}
        className="[&_th:nth-child(n+3)]:text-right"
      >
        {file.belgeDizini.map(({ kod, ad, durum, kayitSayisi, toplam }) => (
          <tr key={kod}>
            <th scope="row">{ad}</th>
            <td>
              <StatusBadge tone={TONES[durum]} label={IADE_DURUM_ADLARI[durum]} />
            </td>
            <td className="text-right tabular-nums">{formatInteger(kayitSayisi.value)}</td>
            <td className="whitespace-nowrap">{toplam && <MoneyCell figure={toplam} />}</td>
          </tr>
        ))}
      </PlainTable>
      {file.listeler.map((list) => (
        <Ayrinti key={list.kod} baslik={list.ad} className="min-w-0">
          <RefundList list={list} />
        </Ayrinti>
      ))}
      <h3 className="font-semibold">191 İndirilecek KDV ile karşılaştırma</h3>
      {ledgerState !== 'eksik' && (
        <div className="grid grid-cols-3 gap-3">
          <KpiCard title="Gelen faturaların KDV’si" value={listeKdv} />
          <KpiCard title="191 borç hareketi" value={muavin191} />
          <KpiCard title="Fark" value={fark} />
        </div>
      )}
      <NoteList
        notes={[
          aciklama,
          `Satış listesi: ${file.satisKurali}`,
          `Sizin ekleyeceğiniz belgeler: ${file.programDisiBelgeler.join('; ')}.`,
          file.yuklemeNotu,
        ]}
      />
    </div>
  );
}
