/*
 * Shows the negotiation file of one company and period, and takes the loan request that goes into
 * its report. The page reads the company from the bank scope and the period from the app context,
 * and hands just these two to the content, so typing a request doesn't change the query. The
 * content loads the file once and shares it among the sections; products, collaterals and the
 * qualitative card appear even when the analysis part can't. Without a company, a notice takes the
 * place of both the request fields and the file.
 */
import { Card } from '#kit/fields/card.tsx';
import { SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { MoneyField } from '#kit/fields/typed-fields.tsx';
import { KpiCard, KpiGrid } from '#kit/figures/kpi-card.tsx';
import { GuardedLink } from '#kit/form/guarded-link.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { Notice } from '#kit/form/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import { NO_COMPANY_REPORT_REASON } from '#renderer/app/context/company-scope.ts';
import { BANK_FILE_TITLE, qualitativeText } from '#shared/banka/gorusme/texts.ts';
import { RATE_PERIOD_LABELS, RISK_TYPE_LABELS } from '#shared/banka/kredi/terms.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import { type BankFile, LONGEST_REQUEST_NOTE } from '#shared/contracts/banka/gorusme.ts';
import { BANK_FILE_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatMoney } from '#shared/text/display.ts';
import { tryParseMoneyText } from '#shared/text/money-input.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { CURRENCY_OPTIONS } from '../frame/lookups.ts';
import { useBankaScope } from '../frame/scope.ts';
import { Assessment } from './assessment.tsx';
import { FileSection } from './section.tsx';

/**
 * The function tells the helper the currency of each row, as one list can hold several.
 */
const product = columnsOf<BankFile['products'][number]>((row) => row.currency);
/**
 * A product with no risk type gets the label kept for "belirtilmedi". A missing rate period is
 * passed on as it is, without a lookup among the labels.
 */
const PRODUCT_COLUMNS = [
  product.text('Banka', (row) => row.bankName),
  product.text('Ürün', (row) => row.productType),
  product.text('Risk türü', (row) => RISK_TYPE_LABELS[row.cashNoncash ?? 'belirtilmedi']),
  product.figure('Güncel risk', (row) => row.currentRisk),
  product.date('Risk tarihi', (row) => row.riskDate, { givesWay: true }),
  product.date('Vade', (row) => row.maturityDate),
  product.percent('Faiz', (row) => row.interestRate, { givesWay: true }),
  product.text('Faiz dönemi', (row) => row.ratePeriod && RATE_PERIOD_LABELS[row.ratePeriod]),
  product.currency(),
];

const collateral = columnsOf<BankFile['collaterals'][number]>((row) => row.currency);
/**
 * Both amounts are in minor units, hence the money columns, whereas the products' risk arrives as
 * a figure.
 */
const COLLATERAL_COLUMNS = [
  collateral.text('Banka', (row) => row.bankName),
  collateral.text('Tür', (row) => row.typeLabel),
  collateral.money('Teminat tutarı', (row) => row.amountMinor),
  collateral.money('Ekspertiz değeri', (row) => row.appraisalMinor),
  collateral.date('Vade', (row) => row.maturityDate),
  collateral.currency(),
];

function FileContent({ companyId, periodId }: { companyId: string; periodId: string | null }) {
  const { data: file, error, refetch } = useApiQuery('gorusmeDosyasi.getir', { companyId, periodId });
  // The error is tested before the missing data: a failed first load has no data either, and would
  // otherwise stay a skeleton with no way to retry.
  if (error) return <QueryErrorNotice error={error} what="Görüşme dosyası" onRetry={refetch} />;
  if (!file) return <Skeleton className="h-72" />;
  // Typed by the id alone, so that the same props fit both the product and the collateral rows.
  const shared = { companyId, idOf: (row: { id: string }) => row.id };
  // The assessment needs both the availability mark and a run, whose id its ratio names and
  // covenant saving use; if either is missing, the file's own reason is shown instead. Totals come
  // per currency: products in TRY and USD give two cards, each splitting its total into cash and
  // non-cash. A grid without cards is hidden, so it leaves no gap.
  return (
    <>
      {file.ratioNotes.map(
        eachText((note, key) => (
          <Notice key={key} tone="warning">
            {note}
          </Notice>
        )),
      )}
      {file.available && file.run ? (
        <Assessment file={file} scope={{ companyId, runId: file.run.id }} />
      ) : (
        <Notice tone="warning">{file.reason}</Notice>
      )}
      <FileSection
        title="Banka ürünleri"
        {...shared}
        rows={file.products}
        columns={PRODUCT_COLUMNS}
        emptyText="Aktif banka ürünü yok"
      >
        <KpiGrid className="empty:hidden">
          {file.productTotals.map(({ currency, cash, noncash, total }) => (
            <KpiCard
              key={currency}
              title={`Toplam ürün riski (${currency})`}
              value={total}
              currency={currency}
              subtitle={`Nakit ${formatMoney(cash.value, currency)} · gayrinakdi ${formatMoney(noncash.value, currency)}`}
            />
          ))}
        </KpiGrid>
      </FileSection>
      <FileSection
        title="Teminatlar"
        {...shared}
        rows={file.collaterals}
        columns={COLLATERAL_COLUMNS}
        emptyText="Aktif teminat yok"
      >
        <KpiGrid className="empty:hidden">
          {file.collateralTotals.map(({ currency, total }) => (
            <KpiCard
              key={currency}
              title={`Teminat toplamı (${currency})`}
              value={total}
              currency={currency}
            />
          ))}
        </KpiGrid>
      </FileSection>
      <Card title="Nitel değerlendirme" className="gap-2">
        <p>{qualitativeText(file.qualitative)}</p>
        <GuardedLink to={BANK_ROUTES.qualitative} className="w-fit text-accent hover:underline">
          Soruları aç
        </GuardedLink>
      </Card>
      <Disclaimer text={file.disclaimers.join(' ')} />
    </>
  );
}

export function BankaGorusmeDosyasiPage() {
  // Undefined while all companies are chosen; the header, the report button and the body all
  // branch on it.
  const { companyId } = useBankaScope();
  const { periodId } = useAppContext();
  // The request changes no figure of the file: it only goes into its report.
  const [request, setRequest] = useKeptEntries('banka.gorusme-talebi', {
    talepTutari: '',
    paraBirimi: 'TRY',
    aciklama: '',
  });
  // Gives a field the value and the change handler of one entry. The setter gets the whole
  // request, so the other entries are copied along: choosing USD keeps the typed amount and note.
  const bind = (key: keyof typeof request) => ({
    value: request[key],
    onChange: (value: string) => setRequest({ ...request, [key]: value }),
  });
  // Parsed for its verdict alone. The message stands under the field and also blocks the report
  // button, while the report gets the text as typed.
  const amount = tryParseMoneyText(request.talepTutari);
  const amountError = amount.ok ? null : amount.message;
  // The header's evaluation uses these two alone, and the button adds the request to them. An
  // absent company becomes null here. When the company is missing and the amount is also wrong,
  // the button names the company first.
  const params = { sirket: companyId ?? null, donem: periodId };
  return (
    <div className="grid grid-cols-1 gap-4">
      <PageHeader
        title={BANK_FILE_TITLE}
        description="Kredi görüşmesine götürülecek dosya: hazırlık skoru, oranlar, kovenantlar, ürünler ve teminatlar."
        ozet={companyId ? { degerlendirme: { code: BANK_FILE_REPORT_CODE, params } } : false}
        actions={
          <RaporAlDugmesi
            code={BANK_FILE_REPORT_CODE}
            params={{ ...params, ...request }}
            baslik={BANK_FILE_TITLE}
            disabledReason={companyId ? amountError : NO_COMPANY_REPORT_REASON}
          />
        }
      />
      {companyId ? (
        <>
          <div className="flex items-start gap-3">
            <MoneyField label="Talep tutarı" className="w-52" error={amountError} {...bind('talepTutari')} />
            <SelectField
              label="Para birimi"
              className="w-28"
              options={CURRENCY_OPTIONS}
              {...bind('paraBirimi')}
            />
            <TextField
              label="Talebin açıklaması (rapora yazılır)"
              className="flex-1"
              maxLength={LONGEST_REQUEST_NOTE}
              {...bind('aciklama')}
            />
          </div>
          <FileContent companyId={companyId} periodId={periodId} />
        </>
      ) : (
        <ScopeNeeded description="Görüşme dosyası tek şirket için hazırlanır. Üst çubuktan şirketi seçin." />
      )}
    </div>
  );
}
