/*
 * Lists the comparisons between a company's books and documents for one period, and lets the user
 * recalculate them, open their lines and map bank accounts to ledger codes. `KarsilastirmalarPage`
 * owns the scope, the list query and a single recalculation mutation that the buttons and the bank
 * mapping share. Nothing is queried until one company and a period are chosen. `SatirTablosu` and
 * `VoucherFindings` make their own queries, so the lines of a card are fetched only once it is
 * opened.
 */
import { GitCompareIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { WarningList } from '#kit/steps/warning-list.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type {
  KarsilastirmaKarti,
  KarsilastirmaSonucDto,
} from '#shared/contracts/karsilastirma/karsilastirma.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import type { KarsilastirmaTuru } from '#shared/karsilastirma/kinds.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useGoTo } from '../../app/links/use-links.ts';
import { useAnalizScope } from '../frame/run-selection.ts';

interface Scope {
  companyId: string;
  periodId: string;
}
/**
 * One compared line, taken from the result contract so that the columns follow its shape.
 */
type Line = KarsilastirmaSonucDto['satirlar'][number];

const ONE_SIDED = { tone: 'warning', label: 'Yalnız bir tarafta' } as const;
/**
 * A line found on one side only gets the same badge whichever side that is; the filled column
 * already tells the two apart. `durum` is used directly as the key, so a new line status needs an
 * entry here.
 */
const LINE_BADGES = {
  fark: { tone: 'warning', label: 'Fark var' },
  yalniz_sol: ONE_SIDED,
  yalniz_sag: ONE_SIDED,
  uyumlu: { tone: 'success', label: 'Uyumlu' },
  karsilastirilamadi: { tone: 'neutral', label: 'Karşılaştırılamadı' },
} as const;

/**
 * The number of differences counts only once the card has been calculated. Testing `durum` first
 * keeps a card that was never calculated, and so has no differences to report, from reading as
 * "Fark yok". A status other than `eksik` and `hesaplandi` is shown as not calculated.
 */
function KartDurumu({ durum, farkSayisi }: KarsilastirmaKarti) {
  if (durum !== 'hesaplandi')
    return <StatusBadge label={durum === 'eksik' ? 'Karşılaştırılamadı' : 'Hesaplanmadı'} />;
  return farkSayisi ? (
    <StatusBadge tone="warning" label={`${formatInteger(farkSayisi)} kalemde fark`} />
  ) : (
    <StatusBadge tone="success" label="Fark yok" />
  );
}

/**
 * Mounted only while its card is open, and mounting is what starts the query for that kind. The
 * two amount columns take their headings from the card, since what stands on the left and on the
 * right depends on the comparison.
 */
function SatirTablosu({
  scope,
  card: { tur, ad, solEtiket, sagEtiket },
}: {
  scope: Scope;
  card: KarsilastirmaKarti;
}) {
  const result = useApiQuery('karsilastirma.sonuc', { ...scope, tur });
  const column = columnsOf<Line>();
  const sonuc = result.data?.sonuc;
  return (
    <>
      <DataTable
        {...tabloDurumu(result)}
        caption="Karşılaştırma satırları"
        exportTitle={ad}
        exportScope={useAnalizScope().companyLabel}
        exportCompanyIds={[scope.companyId]}
        data={sonuc?.satirlar}
        getRowId={({ anahtar }) => anahtar}
        columns={[
          column.text('Kalem', (line) => line.etiket, { wrap: true }),
          column.figure(solEtiket, (line) => line.sol),
          column.figure(sagEtiket, (line) => line.sag),
          column.figure('Fark', (line) => line.fark),
          {
            ...column.text('Durum ve neden', (line) => line.neden, {
              wrap: true,
              givesWay: false,
              maxWidth: '28rem',
            }),
            // The reason is expected to begin with the line's label, a colon and a space, and that
            // many characters are cut because the label already has its own column: with the label
            // "KDV" the first five go. The cut is by length alone, so the wording of the reason
            // and `etiket` must stay in step. The column's reader keeps the full sentence.
            cell: ({ durum, neden, etiket }) => (
              <div className="min-w-48 py-1">
                <StatusBadge {...LINE_BADGES[durum]} />
                <p className="text-muted text-sm">{neden.slice(`${etiket}: `.length)}</p>
              </div>
            ),
          },
        ]}
      />
      {sonuc?.notlar.map(
        eachText((note, key) => (
          <p key={key} className="text-muted text-sm">
            {note}
          </p>
        )),
      )}
    </>
  );
}

/**
 * A choice is saved at once, without a save button. Each request carries the `version` the account
 * was listed with, and `onMapped` then recalculates the bank statement comparison, whose result
 * depends on the mapping.
 */
function BankMapping({
  scope,
  view,
  onMapped,
}: {
  scope: { companyId: string; periodId: string };
  view: OperationOutput<'karsilastirma.liste'>;
  onMapped(): void;
}) {
  const map = useApiMutation('karsilastirma.bankaEsle', { onSuccess: onMapped, onError: notifyError });
  // The fields are locked without the edit permission and while a save is under way. All accounts
  // share one mutation, so saving one of them locks the others too.
  const locked = Boolean(usePermission().reasonFor('edit', 'analiz')) || map.isPending;
  // A code without a name is shown alone, with no trailing separator. A saved code that is missing
  // from this period's ledger is put in front of the options further down, so the field still
  // shows the stored mapping instead of looking unmapped.
  const codes = view.muavin102Kodlari.map(({ kod, ad }) => ({
    value: kod,
    label: [kod, ad].filter(Boolean).join(' · '),
  }));
  return (
    <Card
      title="Banka hesaplarının 102 eşlemesi"
      description={
        codes.length
          ? 'Her hesabın ekstresi, burada seçilen alt hesapla karşılaştırılır.'
          : 'Dönemin muavininde 102 alt hesabı yok; önce muavini aktarın.'
      }
    >
      <div className="grid gap-3 sm:grid-cols-2">
        {view.bankaHesaplari.map(({ id, version, label, ibanLast4, currency, ledgerCode }) => (
          <SelectField
            key={id}
            label={`${label}${ibanLast4 ? ` (…${ibanLast4})` : ''} · ${currency}`}
            value={ledgerCode ?? ''}
            emptyLabel="Eşlenmedi"
            disabled={locked}
            options={
              !ledgerCode || codes.some(({ value }) => value === ledgerCode)
                ? codes
                : [{ value: ledgerCode, label: ledgerCode }, ...codes]
            }
            onChange={(ledgerKodu) => map.mutate({ ...scope, bankAccountId: id, version, ledgerKodu })}
          />
        ))}
      </div>
    </Card>
  );
}

/**
 * Upper bound on the findings asked for in one request; the selection by `sourceRef` is made
 * afterwards, on the rows that come back.
 */
const MOST_FINDINGS = 200;

/** Vouchers that are wrong by themselves though the books agree with each other. */
function VoucherFindings({ scope }: { scope: Scope }) {
  const goTo = useGoTo();
  const findings = useApiQuery('bulgu.liste', {
    ...scope,
    sourceTypes: ['karsilastirma'],
    limit: MOST_FINDINGS,
  });
  // Findings with a `sourceRef` are left out, which leaves those that concern a voucher by itself.
  // While loading or after an error the list is empty and the card is not drawn. A severity other
  // than `kritik` is shown as `uyari`.
  const ofVouchers = findings.data?.items.filter(({ sourceRef }) => !sourceRef) ?? [];
  return (
    <>
      <QueryErrorNotice error={findings.error} what="Kayıtların bulguları" onRetry={findings.refetch} />
      {ofVouchers.length > 0 && (
        <Card
          title="Yanlış yazılmış olabilecek kayıtlar"
          description="Beyannamelerle tutsa da muavinde düzeltme isteyebilir. Bulguyu Risk Masası’nda kabul edebilirsiniz."
        >
          <WarningList
            items={ofVouchers.map(({ id, severity, title, description }) => ({
              id,
              code: '',
              severity: severity === 'kritik' ? 'kritik' : 'uyari',
              message: `${title}. ${description}`,
              // The finding's company goes along, so the target screen opens for the company whose
              // voucher is meant.
              onOpenSource: () => void goTo({ path: '/analiz/yevmiye-kasa' }, scope.companyId),
            }))}
          />
        </Card>
      )}
    </>
  );
}

export function KarsilastirmalarPage() {
  const { companyId, periodId, allCompanies } = useAnalizScope();
  const [filters, setFilters] = useUrlFilters();
  // The fallback only satisfies the type: without a period `chosen` is false, which keeps the list
  // query off and hides both the findings and the button that recalculates everything.
  const scope = { companyId, periodId: periodId ?? '' };
  const chosen = !allCompanies && Boolean(periodId);
  const list = useApiQuery('karsilastirma.liste', scope, { enabled: chosen });
  const run = useApiMutation('karsilastirma.calistir', {
    onSuccess: ({ mesaj }) => notifySuccess(mesaj),
    onError: notifyError,
  });
  // Without a `tur` the request covers all the comparisons, with one only that kind.
  const yenile = (tur?: KarsilastirmaTuru) => run.mutate({ ...scope, tur });
  // Every button is disabled while a calculation runs, but only the one that started it changes
  // its label. The comparison with `run.variables.tur` also works for the button that recalculates
  // everything, where both sides are undefined. That button passes no `tur` and so keeps the
  // default look, while those on the cards are small and outlined.
  const button = (label: string, tur?: KarsilastirmaTuru) => (
    <ActionButton
      {...(tur && { variant: 'outline', size: 'sm' })}
      permission="edit"
      module="analiz"
      disabled={run.isPending}
      onClick={() => yenile(tur)}
    >
      {run.isPending && run.variables.tur === tur ? 'Hesaplanıyor…' : label}
    </ActionButton>
  );
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title="Karşılaştırmalar"
        description="Mizan, yevmiye, beyanname, ekstre, e-fatura ve mali tabloların birbiriyle tutarlılığı."
        actions={chosen && button('Tümünü yeniden hesapla')}
      />
      {!chosen && (
        <ScopeNeeded
          icon={GitCompareIcon}
          title="Şirket ve dönem seçin"
          description="Karşılaştırmalar üst çubukta seçilen şirket ve dönem için yapılır."
        />
      )}
      <QueryErrorNotice error={list.error} what="Karşılaştırmalar" onRetry={list.refetch} />
      {chosen && <VoucherFindings scope={scope} />}
      {list.data?.kartlar.map((card) => {
        // The URL holds a single `tur`, so opening one card closes another, and pressing an open
        // card's button clears the filter. The other filters are passed on unchanged.
        const open = filters.tur === card.tur;
        return (
          <Card
            key={card.tur}
            title={card.ad}
            description={card.aciklama}
            actions={
              <>
                <KartDurumu {...card} />
                {card.satirSayisi > 0 && (
                  <Button
                    variant="ghost"
                    size="sm"
                    aria-expanded={open}
                    onClick={() => setFilters({ ...filters, tur: open ? undefined : card.tur })}
                  >
                    {open ? 'Satırları gizle' : 'Satırları göster'}
                  </Button>
                )}
                {button('Yeniden hesapla', card.tur)}
              </>
            }
          >
            {card.neden && <p>{card.neden}</p>}
            {card.enBuyukFark && card.toplamFark && (
              <p className="flex flex-wrap items-center gap-x-2">
                {formatInteger(card.satirSayisi)} satır, {formatInteger(card.karsilastirilamayanSayisi)}{' '}
                karşılaştırılamayan · En büyük fark <Figure value={card.enBuyukFark} /> · Toplam fark{' '}
                <Figure value={card.toplamFark} />
              </p>
            )}
            {card.sonHesaplama && (
              <p className="text-muted text-sm">
                {[`Son hesaplama ${formatDateTime(card.sonHesaplama)}`, card.kaynakEtiketi]
                  .filter(Boolean)
                  .join(' · ')}
              </p>
            )}
            {open && <SatirTablosu scope={scope} card={card} />}
          </Card>
        );
      })}
      {list.data?.bankaHesaplari.length ? (
        <BankMapping scope={scope} view={list.data} onMapped={() => yenile('ekstre_102')} />
      ) : null}
    </div>
  );
}
