/*
 * Compares a bank's offer to close a loan early with what remains to be paid on it. The trial hook
 * turns the form into an input and calls the server; the page shows the verdict, three figures,
 * the remaining payments and a journal card. The company's loans come from a separate query that
 * fills the select field and supplies the currency for the money fields. Saved offers are loaded
 * back into the same form.
 */
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { YevmiyeKarti } from '#kit/yevmiye/yevmiye-karti.tsx';
import { call } from '#renderer/app/api/call.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { type EarlySettlementInput, earlySettlementInputSchema } from '#shared/karar/deneme/inputs.ts';
import { type EarlySettlementResult, SETTLEMENT_VERDICT_LABELS } from '#shared/karar/deneme/results.ts';
import { column } from '#shared/karar/hesap/output.ts';
import { figureText, type HesapTable } from '#shared/karar/hesap/result.ts';
import { formatDate } from '#shared/text/dates.ts';
import { EMPTY_VALUE, formatMoneyMinor } from '#shared/text/display.ts';
import { minorToMoneyText, requiredMoney } from '../form/convert.ts';
import { DateField, MoneyField, NoteList, Notice, SelectField } from '../form/fields.tsx';
import { ResultTable } from '../hesap/sonuc/result-table.tsx';
import { Workbench } from '../hesap/workbench.tsx';
import { type Trial, trialCurrency } from './saved-trials.tsx';
import { TRIAL_FIELDS, TrialPage } from './trial-page.tsx';
import { type TrialTool, useTrialForm } from './use-trial-form.ts';

/**
 * This input carries no currency: it follows from the chosen loan. That is why the page and the
 * summary each have to get it from elsewhere.
 */
const TOOL: TrialTool<
  Record<keyof EarlySettlementInput, string>,
  EarlySettlementInput,
  EarlySettlementResult
> = {
  name: 'erken-kapama',
  schema: earlySettlementInputSchema,
  // The fee starts at zero as a valid answer, while loan and quote have to be filled in. The
  // offer's last day may stay empty.
  defaults: () => ({ productId: '', quoteMinor: '', feeMinor: '0,00', validUntil: '' }),
  // A missing loan is noted in errors and conversion continues, so loan, quote and fee can be
  // reported together. The quote has to be positive, the fee may be zero, and an empty date
  // becomes null.
  toInput({ productId, quoteMinor, feeMinor, validUntil }, errors) {
    if (!productId) errors.productId = 'Kapatılması düşünülen krediyi seçin.';
    return {
      productId,
      quoteMinor: requiredMoney(errors, 'quoteMinor', quoteMinor, 'Bankanın kapama tutarını yazın.', {
        positive: true,
      }),
      feeMinor: requiredMoney(errors, 'feeMinor', feeMinor, 'Kapama masrafını yazın; masraf yoksa 0 yazın.'),
      validUntil: validUntil || null,
    };
  },
  // Undoes toInput for a saved offer: amounts become text again and a null date an empty field.
  toValues: (input) => ({
    productId: input.productId,
    quoteMinor: minorToMoneyText(input.quoteMinor),
    feeMinor: minorToMoneyText(input.feeMinor),
    validUntil: input.validUntil ?? '',
  }),
  // Adds the company in scope to the call; the saved offer itself does not hold one.
  calculate: (input, companyId) => call('karar.earlySettlement', { ...input, companyId }),
  loadedText:
    'Kayıtlı teklif forma yüklendi. Güncel kalan ödemeyle karşılaştırmak için Hesapla düğmesine basın.',
};

/**
 * Describes a saved offer in one line. Inputs that no longer pass the schema give the placeholder,
 * and the validity part is left out when the offer has no last day.
 */
function summary(trial: Trial): string {
  const input = earlySettlementInputSchema.safeParse(trial.inputs).data;
  if (!input) return EMPTY_VALUE;
  // The currency is taken from the trial as a whole, since its inputs have none.
  const money = (minor: number) => formatMoneyMinor(minor, trialCurrency(trial));
  return `Kapama teklifi ${money(input.quoteMinor)} · masraf ${money(input.feeMinor)}${input.validUntil ? ` · geçerlilik ${formatDate(input.validUntil)}` : ''}`;
}

const TITLE = 'Erken Kapama';
/**
 * Indexed by the result's verdict, so a new verdict needs a tone here as well as a label.
 */
const VERDICT_TONE = {
  nominal_tasarruf: 'success',
  nominal_maliyet: 'danger',
  esit: 'info',
  hesaplanamadi: 'neutral',
} as const;
/**
 * The first title fixes the sign: with 1.000 remaining and 900 to close, fee included, the
 * difference reads 100, so a positive figure speaks for closing.
 */
const FIGURES = [
  ['difference', 'Nominal fark (kalan − kapama)'],
  ['remainingContractual', 'Kalan sözleşmeli ödeme'],
  ['closingAmount', 'Kapama tutarı ve masraf'],
] as const;

/**
 * Builds the table of open payments and names the rows by what they carry. Number 3 of 12 becomes
 * "3 / 12"; a row without a number but with a count is "Vade sonu"; a row with neither is "Faiz
 * (tahmini)". The loan's label stands as the note, and no totals row is given.
 */
const remainingTable = ({ remainingItems, productLabel, currency }: EarlySettlementResult): HesapTable => ({
  key: 'kalan-odemeler',
  title: 'Kalan ödemeler',
  note: productLabel,
  totals: null,
  currency,
  columns: [
    column('name', 'Taksit', 'metin'),
    column('dueDate', 'Vade', 'tarih'),
    column('remaining', 'Kalan tutar'),
  ],
  rows: remainingItems.map((item) => ({
    ...item,
    name: item.seqNo ? `${item.seqNo} / ${item.count}` : item.count ? 'Vade sonu' : 'Faiz (tahmini)',
  })),
});

/**
 * Brings together the trial form and the loan list. The offer to be saved is taken from
 * shown.input, so it matches the figures on the page and not later edits.
 */
export function ErkenKapamaPage() {
  const {
    scope: { companyId, companyLabel },
    values,
    shown,
    bind,
    load,
    bench,
  } = useTrialForm(TOOL);
  // The query waits for a company; the empty string fills the required parameter while it is
  // disabled.
  const loans = useApiQuery(
    'karar.settlementProducts',
    { companyId: companyId ?? '' },
    { enabled: Boolean(companyId) },
  );
  // Undefined while the list loads, before a choice, or when a reloaded offer names a loan that is
  // not in the list. The hint then disappears and the money fields get no currency.
  const loan = loans.data?.find(({ id }) => id === values.productId);
  // Results are displayed in result.currency, not in that of the selected loan, so changing the
  // selection does not relabel figures already calculated.
  const result = shown?.result;
  // The "no loans" notice tests for a length of exactly 0, so it stays away while the list is
  // loading or has failed. Notes turn to a warning when the offer has expired, and the payments
  // table is left out when nothing remains.
  return (
    <TrialPage
      title={TITLE}
      description="Bankanın kapama teklifini kredinin kalan ödemeleriyle karşılaştırın; kredi kapatılmaz."
      tool="erken_kapama"
      trial={shown && { tool: 'erken_kapama', inputs: shown.input }}
      stale={bench.stale}
      savedText="Deneme kaydedildi. Kredi kapatılmadı."
      headline={{ key: 'difference', label: 'Nominal fark' }}
      summary={summary}
      onLoad={load}
    >
      {loans.error && <QueryErrorNotice error={loans.error} what="Krediler" onRetry={loans.refetch} />}
      {loans.data?.length === 0 && (
        <Notice>Bu şirkette kapatılabilecek aktif kredi yok; krediyi önce Banka menüsünden kaydedin.</Notice>
      )}
      <Workbench
        {...bench}
        emptyText="Krediyi seçin, bankanın kapama teklifini yazıp Hesapla’ya basın."
        fields={
          <div className={TRIAL_FIELDS}>
            <SelectField
              required
              label="Kredi"
              className="col-span-full"
              options={(loans.data ?? []).map(({ id, label }) => ({ value: id, label }))}
              hint={loan && `Kalan ödeme: ${figureText(loan.remaining, 'money', loan.currency)}`}
              {...bind('productId')}
            />
            <MoneyField required label="Kapama tutarı" currency={loan?.currency} {...bind('quoteMinor')} />
            <MoneyField required label="Kapama masrafı" currency={loan?.currency} {...bind('feeMinor')} />
            <DateField label="Teklifin son geçerlilik günü" {...bind('validUntil')} />
          </div>
        }
        figures={
          result && (
            <>
              <div>
                <StatusBadge
                  label={SETTLEMENT_VERDICT_LABELS[result.verdict]}
                  tone={VERDICT_TONE[result.verdict]}
                />
              </div>
              {FIGURES.map(([key, label]) => (
                <KpiCard
                  key={key}
                  title={label}
                  value={result[key]}
                  format="money"
                  currency={result.currency}
                />
              ))}
            </>
          )
        }
      />
      {result && (
        <>
          <NoteList notes={result.notes} tone={result.offerExpired ? 'warning' : 'info'} />
          {result.remainingItems.length > 0 && (
            <ResultTable
              table={remainingTable(result)}
              pageTitle={TITLE}
              scopeText={companyLabel}
              companyId={companyId}
            />
          )}
          <YevmiyeKarti journal={result.journal} companyId={companyId} />
        </>
      )}
    </TrialPage>
  );
}
