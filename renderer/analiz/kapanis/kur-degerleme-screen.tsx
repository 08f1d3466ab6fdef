/*
 * Lets the user state currency and foreign amount for accounts, choose the kinds of rate, and save
 * both; the valuation and its journal are then shown as the server returns them. No valuation
 * amount is worked out here, so figures on screen belong to the last save, not to what is being
 * typed. Content loads the view, and Degerleme lays the unsaved entries over its lines. A save
 * sends the full set of entries with the version they were read from. DayRates stands apart and
 * only brings in rates for the valuation day.
 */
import { PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CellInput, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { exactCount } from '#kit/figures/format-figure.ts';
import { KpiCard } from '#kit/figures/kpi-card.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { NewerVersion } from '#kit/form/newer-version.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { useOzetKaydi } from '#kit/ozet/ozet-kaydi.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { YevmiyeKarti } from '#kit/yevmiye/yevmiye-karti.tsx';
import type { AnalysisRunSummary } from '#shared/contracts/analiz/analiz.ts';
import type { KurDegerlemeView } from '#shared/contracts/kapanis/kur-degerleme.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import {
  foreignAmountProblem,
  KREDI_ZARAR_HESAPLARI,
  KUR_DEGERLEME_SATIR_DURUM_ADLARI,
  KUR_TURLERI,
  KUR_TURU_ADLARI,
} from '#shared/kapanis/revaluation.ts';
import { FINANCIAL_STATEMENTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import { runReportParams } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger, formatNumber } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ManualRateDrawer } from '../../kur/manual-rate-drawer.tsx';
import { TutarlilikBandi } from '../../veri/saglik/tutarlilik-bandi.tsx';
import { AnalysisPage } from '../frame/analysis-page.tsx';
import { Answered } from '../frame/answered.tsx';
import { useExportScope } from '../frame/export-scope.ts';

type Line = KurDegerlemeView['lines'][number];

/**
 * Holds the texts as typed. An empty string means that nothing was stated, and onSave turns it
 * into null.
 */
interface EditRow {
  accountCode: string;
  currency: string;
  foreignAmount: string;
}
/** A row that was just added has no line before it is saved. */
type Row = Partial<Omit<Line, keyof EditRow>> & { accountCode: string; line?: Line };

/**
 * Covers the status of lines that came from the server; a row that was just added has no status
 * and gets no badge.
 */
const TONES = {
  hesaplandi: 'success',
  tahmini: 'warning',
  eksik: 'danger',
  dogrulanmali: 'warning',
  kapsam_disi: 'neutral',
} as const;
const RATE_OPTIONS = KUR_TURLERI.map((value) => ({ value, label: KUR_TURU_ADLARI[value] }));
/**
 * The label is chosen by a single test for 656, so another account in the list would need a label
 * of its own here.
 */
const LOSS_OPTIONS = KREDI_ZARAR_HESAPLARI.map((value) => ({
  value,
  label: value === '656' ? '656 Kambiyo Zararları' : '780 Finansman Giderleri',
}));
/**
 * Drives both the select fields and the list of differences to a newer version. The first element
 * of each entry is the key in the options.
 */
const OPTION_FIELDS = [
  ['kasaKuru', 'Kasa kuru', RATE_OPTIONS],
  ['borcKuru', 'Borç kuru', RATE_OPTIONS],
  ['krediZararHesabi', 'Kredi kur zararı hesabı', LOSS_OPTIONS],
] as const;

/**
 * Turns saved lines into the entries a user would have typed, and so gives the baseline that edits
 * are compared with. A currency is taken over only when it was entered by hand; one found
 * otherwise appears as a placeholder, so that saving does not turn it into a statement by the
 * user. An amount formatted as 250,00 is shortened to 250, while 250,50 stays as it is.
 */
const taslakOf = (lines: readonly Line[]): EditRow[] =>
  lines
    .filter(
      ({ status, foreignAmount, currencySource }) =>
        // That an account is kept in lira is an answer, too: it would be asked for again.
        status !== 'kapsam_disi' || foreignAmount !== null || currencySource === 'girdi',
    )
    .map(({ accountCode, currency, currencySource, foreignAmount }) => ({
      accountCode,
      currency: (currencySource === 'girdi' && currency) || '',
      foreignAmount: foreignAmount === null ? '' : formatNumber(foreignAmount).replace(/,00$/, ''),
    }));

/** The ways in which the rates of the valuation day get in. */
function DayRates({ date }: { date: string }) {
  // The drawer is mounted only while it is open, so each opening starts with a fresh form.
  const [entering, setEntering] = useState(false);
  // The request can succeed without new rates: any status but 'guncellendi' is reported as
  // information, not as success, with the message of the answer in both cases.
  const fetching = useApiMutation('kur.refresh', {
    onSuccess: ({ status, message }) => (status === 'guncellendi' ? notifySuccess : notifyInfo)(message),
    onError: notifyError,
  });
  return (
    <>
      <Button variant="outline" disabled={fetching.isPending} onClick={() => fetching.mutate({ date })}>
        {fetching.isPending ? 'Kurlar çekiliyor…' : 'Günün kurunu çek'}
      </Button>
      <ActionButton variant="outline" permission="edit" onClick={() => setEntering(true)}>
        Elle kur gir
      </ActionButton>
      {entering && <ManualRateDrawer open onOpenChange={setEntering} date={date} />}
    </>
  );
}

/**
 * Gaps go first, whatever else is there. With 0 missing and 2 to check the sum is 2 and the user
 * is told to complete the entries; with no gaps and 3 lines the journal is next; with no lines at
 * all, adding an account.
 */
function taskOf({ lineCount, missingCount, reviewCount }: KurDegerlemeView): string {
  if (missingCount + reviewCount) return 'Eksik döviz tutarlarını ve kurları tamamlayın.';
  return lineCount
    ? 'Fark varsa yevmiye önerisini muhasebe programınıza kaydedin.'
    : 'Şirketin dövizli hesabı varsa koduyla ekleyin.';
}

function Degerleme({ run, view }: { run: AnalysisRunSummary; view: KurDegerlemeView }) {
  // The run id is part of each key, which keeps the entries typed for one run away from those of
  // another.
  const entries = `analiz.kur-degerleme.${run.id}`;
  const keeping = { version: view.version, toSave: 'kur değerlemesi' };
  // Computed from the view on each render, so it always reflects the last save and serves as the
  // baseline for dirty, for the differences and for taking over a newer version.
  const saved = taslakOf(view.lines);
  const [edits, setEdits, ofEdits] = useKeptEntries(`${entries}.hesaplar`, saved, keeping);
  const [options, setOptions, ofOptions] = useKeptEntries(`${entries}.secenekler`, view.secenekler, keeping);
  // Kept without a version: a code still being typed is not part of what is saved, so it does not
  // count as an unsaved change either.
  const [newCode, setNewCode] = useKeptEntries(`${entries}.yeni-hesap`, '');
  const scope = useExportScope();
  // One save sends accounts and options together, so both kept sets begin again from the values on
  // screen once it has succeeded.
  const save = useApiMutation('kurDegerleme.kaydet', {
    onSuccess() {
      ofEdits.begin(edits);
      ofOptions.begin(options);
      notifySuccess('Kur değerlemesi kaydedildi.');
    },
    onError: notifyError,
  });
  const open = view.missingCount + view.reviewCount;
  // With 2 missing and 1 to check, a single point of attention speaks of 3 accounts; at zero the
  // list stays empty. The open task uses the same two counts through taskOf.
  useOzetKaydi({
    girdi: {
      neOluyor: [
        view.lineCount
          ? `${formatInteger(view.lineCount)} dövizli hesap ${formatDate(view.valuationDate)} kuruyla değerleniyor.`
          : 'Mizanda adında döviz geçen hesap yok.',
      ],
      dikkat: open ? [{ metin: `${open} hesabın girdisi eksik ya da doğrulanmalı.`, onem: 'orta' }] : [],
      bekliyor: [taskOf(view)],
    },
  });

  // Relies on each account code occurring once among the entries; add keeps it that way.
  const editOf = new Map(edits.map((edit) => [edit.accountCode, edit]));
  const valued = new Set(view.lines.map(({ accountCode }) => accountCode));
  // Lines of the server come first, then typed accounts that have no line yet. Lines for 102.01
  // and 120.02 with entries for 120.02 and 320.05 give three rows, with 120.02 only once. The
  // codes stay unique, which the table needs for its row ids.
  const rows: Row[] = [
    ...view.lines.map((line) => ({ ...line, line })),
    ...edits.filter(({ accountCode }) => !valued.has(accountCode)),
  ];
  // Compares as text, so the order of entries and of their fields counts. taslakOf and add
  // therefore build the fields in the same order. An account removed and added again moves to the
  // end and counts as a change.
  const dirty = JSON.stringify([edits, options]) !== JSON.stringify([saved, view.secenekler]);
  // Draws a field only where the account has an entry. A line without one, such as an account out
  // of scope, shows empty cells until the user adds its code below. The entry is replaced by
  // object identity, and the others are passed on unchanged.
  const input = ({ accountCode, line }: Row, field: 'currency' | 'foreignAmount', label: string) => {
    const edit = editOf.get(accountCode);
    return (
      edit && (
        <CellInput
          label={`${accountCode} ${label}`}
          value={edit[field]}
          numeric={field === 'foreignAmount'}
          placeholder={field === 'currency' ? (line?.currency ?? 'USD') : undefined}
          onChange={(text) =>
            setEdits(edits.map((other) => (other === edit ? { ...edit, [field]: text } : other)))
          }
        />
      )
    );
  };

  // A code that already has an entry is not added twice, though the field is cleared either way.
  // The form of the code is checked by the button, not here: 120.02 passes, while 12 leaves the
  // button disabled.
  const add = () => {
    const accountCode = newCode.trim();
    if (!editOf.has(accountCode)) setEdits([...edits, { accountCode, currency: '', foreignAmount: '' }]);
    setNewCode('');
  };
  const onSave = () => {
    // An entry without a problem yields an empty list and vanishes, so this picks the first
    // problem in the order of the entries. One is enough to hold back the whole save.
    const [problem] = edits.flatMap(
      ({ accountCode, foreignAmount }) => foreignAmountProblem(accountCode, foreignAmount) ?? [],
    );
    if (problem) return notifyError(new ZvError('DOGRULAMA', problem));
    // Tidies only what is sent, not what is on screen: a typed " usd " goes out as USD, and a
    // blank field as null.
    const hesaplar = edits.map(({ accountCode, currency, foreignAmount }) => ({
      accountCode,
      currency: currency.trim().toUpperCase() || null,
      foreignAmount: foreignAmount.trim() || null,
    }));
    // The list is complete rather than a set of changes, so a removed account is simply absent
    // from it. The version tells the server which state the user was looking at.
    save.mutate({ runId: run.id, hesaplar, secenekler: options, version: view.version });
  };

  // Lists the saved values that differ from the typed ones, so the user can judge a newer version
  // before taking it. Accounts that exist only among the typed entries are not listed, since the
  // loop runs over the saved ones.
  const savedOtherwise = [
    ...saved.flatMap(({ accountCode, currency, foreignAmount }) => {
      // Missing when the user has removed the account; the saved value then counts as different. A
      // saved 250 USD against a typed 300 USD gives "120.02: 250 USD".
      const typed = editOf.get(accountCode);
      return typed?.currency === currency && typed.foreignAmount === foreignAmount
        ? []
        : `${accountCode}: ${[foreignAmount || 'tutar girilmemiş', currency].filter(Boolean).join(' ')}`;
    }),
    ...OPTION_FIELDS.flatMap(([key, label, choices]) =>
      options[key] === view.secenekler[key]
        ? []
        : `${label}: ${choices.find(({ value }) => value === view.secenekler[key])?.label}`,
    ),
  ];
  const column = columnsOf<Row>();
  return (
    <>
      {(ofEdits.overtaken || ofOptions.overtaken) && (
        <NewerVersion
          differences={savedOtherwise}
          onTake={() => {
            // Accounts and options are taken over together, even if only one of them was
            // overtaken, because they are saved under one version.
            ofEdits.begin(saved);
            ofOptions.begin(view.secenekler);
          }}
        />
      )}
      <div className="grid grid-cols-4 gap-3">
        <KpiCard
          title="Dövizli hesap"
          value={exactCount(view.lineCount)}
          subtitle={`${view.missingCount} eksik, ${view.reviewCount} doğrulanmalı`}
        />
        <KpiCard title="Kambiyo kârı" value={view.gain} />
        <KpiCard title="Kambiyo zararı" value={view.loss} />
        <KpiCard title="Net kur farkı" value={view.net} />
      </div>
      <Card
        title={`Değerleme günü ${formatDate(view.valuationDate)}`}
        actions={
          <>
            <DayRates date={view.valuationDate} />
            <ActionButton permission="edit" module="analiz" disabled={save.isPending} onClick={onSave}>
              Kaydet
            </ActionButton>
          </>
        }
      >
        <div className="grid grid-cols-3 gap-3">
          {OPTION_FIELDS.map(([key, label, choices]) => (
            <SelectField
              key={key}
              label={label}
              options={choices}
              value={options[key]}
              onChange={(value) => setOptions({ ...options, [key]: value })}
            />
          ))}
        </div>
        {dirty && (
          <Notice tone="warning">Değişiklikler kaydedilmedi; gösterilen tutarlar son kayda göredir.</Notice>
        )}
        <DataTable
          {...scope}
          caption="Dövizli hesaplar"
          exportTitle="Kur değerlemesi"
          data={rows}
          getRowId={({ accountCode }) => accountCode}
          rowActions={({ accountCode }) => [
            {
              label: 'Girdiyi kaldır',
              // Removes the entry, not the line. A row that was only typed disappears, while a
              // line from the server stays with empty fields until the change is saved.
              onSelect: () => setEdits(edits.filter((edit) => edit.accountCode !== accountCode)),
            },
          ]}
          emptyState={
            <EmptyState
              compact
              title="Adında döviz geçen hesap yok"
              description="Dövizli bir hesabı aşağıdan koduyla ekleyin."
            />
          }
          columns={[
            {
              ...column.text('Hesap', (row) => `${row.accountCode} ${row.accountName ?? ''}`, { wrap: true }),
              // Replaces only the drawing; the column keeps code and name as its value. The
              // explanation is left out for lines that were calculated without reservation.
              cell: ({ accountCode, accountName, status, message }) => (
                <div className="grid min-w-44 justify-items-start gap-1 py-1">
                  <span>
                    {accountCode} {accountName}
                  </span>
                  {status && (
                    <StatusBadge tone={TONES[status]} label={KUR_DEGERLEME_SATIR_DURUM_ADLARI[status]} />
                  )}
                  {status !== 'hesaplandi' && <span className="text-muted text-xs">{message}</span>}
                </div>
              ),
            },
            {
              ...column.text('Döviz', (row) => row.line?.currency, { givesWay: false, plainText: false }),
              // The column's own value comes from the saved line, while the cell shows the typed
              // entry. Whatever works on column values therefore sees the new currency only after
              // a save.
              cell: (row) => <div className="w-14">{input(row, 'currency', 'döviz cinsi')}</div>,
            },
            {
              ...column.text('Döviz tutarı', (row) => row.line?.foreignAmount, {
                givesWay: false,
                plainText: false,
                exportType: 'sayi',
              }),
              enableSorting: false,
              // Saved value and typed text are split here as in the currency column, and sorting
              // is switched off.
              cell: (row) => <div className="w-28">{input(row, 'foreignAmount', 'döviz tutarı')}</div>,
            },
            {
              ...column.figure('Kur', (row) => row.rate, { exportDecimals: 4 }),
              // Rates are given four decimals both here and in the export, so the two agree. A
              // line without a rate leaves the cell empty.
              cell: ({ rate, rateKindLabel }) =>
                rate && (
                  <span title={rateKindLabel ?? undefined}>
                    <Figure value={rate} format="number" decimals={4} />
                  </span>
                ),
            },
            column.figure('Kayıtlı TL', (row) => row.recorded, { givesWay: true }),
            column.figure('Değerlenmiş TL', (row) => row.revalued, { givesWay: true }),
            column.figure('Kur farkı', (row) => row.difference, { givesWay: false }),
          ]}
        />
        <div className="flex items-end gap-2">
          <TextField
            label="Eklenecek hesabın kodu"
            placeholder="120.02"
            maxLength={60}
            value={newCode}
            onChange={setNewCode}
          />
          <Button variant="outline" disabled={!/^\d{3}/.test(newCode.trim())} onClick={add}>
            <PlusIcon /> Hesap ekle
          </Button>
        </div>
      </Card>
      <YevmiyeKarti
        journal={view.journal}
        companyId={run.companyId}
        exportTitle="Kur değerlemesi"
        exportScope={scope.exportScope}
      />
    </>
  );
}

/**
 * The key makes a new version mount Degerleme afresh instead of updating it in place. Unsaved
 * input therefore goes through useKeptEntries and not through plain component state, which would
 * be lost at that moment.
 */
function Content({ run }: { run: AnalysisRunSummary }) {
  return (
    <Answered query={useApiQuery('kurDegerleme.getir', { runId: run.id })} what="Kur değerlemesi">
      {(view) => <Degerleme key={view.version} run={run} view={view} />}
    </Answered>
  );
}

/**
 * Content is keyed by run, so a change of run starts with a new form. The consistency band stands
 * outside it and just receives the parameters of the new run.
 */
export function KurDegerlemePage() {
  return (
    <AnalysisPage
      title="Kur Değerlemesi"
      disclaimer={null}
      description="Dönem sonu dövizli kasa, banka, alacak ve borçların VUK md. 280'e göre değerlemesi: değerleme kuru, değerlenmiş TL, kur farkı ve 646 / 656 yevmiye önerisi."
    >
      {(run) => (
        <>
          <TutarlilikBandi code={FINANCIAL_STATEMENTS_REPORT_CODE} params={runReportParams(run)} />
          <Content key={run.id} run={run} />
        </>
      )}
    </AnalysisPage>
  );
}
