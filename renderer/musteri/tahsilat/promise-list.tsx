/*
 * Lists payment promises with their state, their place in the cash plan and the actions that
 * settle, postpone or archive them. One hook holds the filter, the archive switch and the add
 * form's visibility, runs the query and returns the ready pieces, so the company page and the
 * customer view share the same behaviour. The archive switch changes what the server is asked for,
 * while the filter works on rows already loaded. Row actions open a shared contract form whose
 * outcome is fixed by the menu item chosen.
 */
import { useMemo, useState } from 'react';
import { todayLocal } from '#kit/fields/today.ts';
import { Figure } from '#kit/figures/figure.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { type ContractField, useContractForm } from '#kit/form/use-contract-form.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { idOf, rowAction } from '#kit/table/row-actions.ts';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import {
  type SozTutmaOrani,
  type TahsilatSozu,
  tahsilatSozuDurumIsle,
} from '#shared/contracts/musteri/tahsilat-sozu.ts';
import { PROMISE_KEEP_GRACE_DAYS } from '#shared/musteri/promise-keeping.ts';
import {
  type PromiseStage,
  TAHSILAT_SOZU_KANAL_ADLARI,
  TAHSILAT_SOZU_PLAN_DURUMU_ADLARI,
} from '#shared/musteri/promises.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { AddAction, joinFacts, NoteLines, Remark, useArchive } from '../common/actions.tsx';
import { SozEkleFormu } from './add-form.tsx';
import { isOpen, SOZ_SUZGECLERI, sozRozeti, sozSuz } from './texts.ts';

/**
 * Without a collection date the result is an empty string, which StateCell uses to leave its line
 * out. The remainder is added only when kalanMinor is not null: a collected 60000 with 40000 left
 * gives the date, the first amount and the second one in brackets.
 */
function collectedText({ tahsilTarihi, tahsilMinor, kalanMinor, para }: TahsilatSozu): string {
  const rest = kalanMinor === null ? '' : ` (kalan ${formatMoneyMinor(kalanMinor, para)})`;
  return tahsilTarihi ? `${formatDate(tahsilTarihi)} · ${formatMoneyMinor(tahsilMinor, para)}${rest}` : '';
}

function StateCell({ promise }: { promise: TahsilatSozu }) {
  const collected = collectedText(promise);
  return (
    <>
      <StatusBadge {...sozRozeti(promise)} />
      {collected && <span className="block whitespace-normal text-xs tabular-nums">{collected}</span>}
      <Remark text={promise.kapanisNedeni} />
    </>
  );
}

/**
 * A week number of 3 reads "3. hafta"; without a week the label of the plan state explains why
 * there is none.
 */
const planText = ({ planHaftasi, planDurumu }: TahsilatSozu) =>
  planHaftasi ? `${planHaftasi}. hafta` : TAHSILAT_SOZU_PLAN_DURUMU_ADLARI[planDurumu];

/**
 * Supplies the currency of a row, since the money column below names only the amount.
 */
const column = columnsOf<TahsilatSozu>(({ para }) => para);
const COLUMNS: DataColumn<TahsilatSozu>[] = [
  {
    ...column.date('Söz tarihi', ({ tarih }) => tarih),
    // Placed after the spread so that it replaces the cell of the date column. The first promised
    // date is added only when the promise has moved since.
    cell: ({ tarih, ilkTarih }) => (
      <>
        <span className="tabular-nums">{formatDate(tarih)}</span>
        <Remark text={ilkTarih !== tarih && `İlk söz ${formatDate(ilkTarih)}`} />
      </>
    ),
  },
  {
    ...column.text('Cari', ({ unvan }) => unvan, { wrap: true }),
    cell: ({ unvan, alacakNo, kalemBasligi }) => (
      <>
        {unvan}
        <Remark text={joinFacts(alacakNo, kalemBasligi)} />
      </>
    ),
  },
  column.money('Tutar', ({ tutarMinor }) => tutarMinor),
  {
    id: 'durum',
    header: 'Durum',
    // The column's value is the badge label, so it agrees with what the cell shows.
    accessorFn: (promise) => sozRozeti(promise).label,
    meta: {
      // The cell is made of elements, so an export gets the same facts as one joined text: label,
      // collection and closing reason.
      exportValue: (promise) =>
        joinFacts(sozRozeti(promise).label, collectedText(promise), promise.kapanisNedeni),
    },
    cell: (promise) => <StateCell promise={promise} />,
  },
  {
    id: 'plan',
    header: 'Nakit planı',
    accessorFn: planText,
    cell: (promise) => (
      <>
        {planText(promise)}
        <Remark
          text={
            promise.olasiCift.length > 0 &&
            `Çift sayılabilir: ${promise.olasiCift.map(({ poolLabel }) => poolLabel).join(', ')}`
          }
        />
      </>
    ),
  },
  column.text('Görüşme', ({ kanal, kisi }) => joinFacts(TAHSILAT_SOZU_KANAL_ADLARI[kanal], kisi)),
  column.currency(),
  column.text('Not', ({ note }) => note),
];

const REASON: ContractField = { key: 'neden', label: 'Neden', kind: 'textarea', wide: true };

/**
 * The ways an open promise can be moved on. `islem` is the stage sent with the form, and the other
 * keys are handed to the form as they are, so field keys must match the input of
 * tahsilatSozuDurumIsle.
 */
const OUTCOMES: readonly {
  islem: PromiseStage;
  title: string;
  saved: string;
  fields: readonly ContractField[];
}[] = [
  {
    islem: 'tahsil_edildi',
    title: 'Tahsil edildi',
    saved: 'Tahsilat işlendi.',
    fields: [
      { key: 'tarih', label: 'Tahsilat tarihi', kind: 'date', required: true },
      { key: 'tutarMinor', label: 'Tahsil edilen tutar', kind: 'money', required: true },
      { key: 'not', label: 'Not', kind: 'textarea', wide: true },
    ],
  },
  {
    islem: 'ertelendi',
    title: 'Ertele (yeni tarih)',
    saved: 'Söz ertelendi.',
    fields: [{ key: 'yeniTarih', label: 'Yeni tarih', kind: 'date', required: true }, REASON],
  },
  { islem: 'tutulmadi', title: 'Tutulmadı', saved: 'Söz tutulmadı olarak işlendi.', fields: [REASON] },
];

/**
 * No currency reader is needed, as these rows hold only a rate and counts.
 */
const rate = columnsOf<SozTutmaOrani>();
const RATE_COLUMNS: DataColumn<SozTutmaOrani>[] = [
  rate.text('Cari', ({ unvan }) => unvan),
  {
    ...rate.figure('Söz tutma oranı', ({ oran }) => oran, { exportType: 'yuzde' }),
    // A rate built on too few settled promises is still shown, with a badge in front of it as a
    // caution.
    cell: ({ oran, yeterli }) => (
      <span className="inline-flex items-center gap-2">
        {!yeterli && (
          <StatusBadge label="Az sözden" description="Sonuçlanan söz sayısı güvenilir bir oran için az." />
        )}
        <Figure value={oran} />
      </span>
    ),
  },
  rate.count('Tutulan', ({ tutulan }) => tutulan),
  rate.count('Geç', ({ gecTutulan }) => gecTutulan),
  rate.count('Kısmen', ({ kismen }) => kismen),
  rate.count('Tutulmayan', ({ tutulmayan }) => tutulmayan),
  rate.count('Açık', ({ acik }) => acik),
];

/** The promises of a company or of one customer: their list, and the button that adds one. */
export function usePromiseList(companyId: string, musteriId?: string) {
  // A single customer's list opens with every promise, the company list with the open ones.
  const [filter, setFilter] = useState(musteriId ? 'tumu' : 'acik');
  const [includeArchived, setIncludeArchived] = useState(false);
  const [adding, setAdding] = useState(false);
  const list = useApiQuery('tahsilatSozu.liste', { companyId, musteriId, includeArchived });
  const form = useContractForm();
  const archive = useArchive('tahsilatSozu.arsivle', 'Söz', 'Arşive al (yanlış girildi)');
  // Stays undefined until data arrives, so that "not loaded" remains distinct from an empty
  // result.
  const shown = useMemo(() => list.data && sozSuz(list.data.items, filter), [list.data, filter]);
  const { oranlar = [] } = list.data ?? {};

  function rowActions(promise: TahsilatSozu): RowAction<TahsilatSozu>[] {
    // The form gets a copy whose `tarih` is today, because the collection form has a field with
    // that key and the promised date would be the wrong start for it. The context line below reads
    // the original promise and so still names the promised date.
    const row = { ...promise, tarih: todayLocal() };
    const context = joinFacts(
      promise.unvan,
      formatDate(promise.tarih),
      formatMoneyMinor(promise.tutarMinor, promise.para),
    );
    // `islem` is split off and handed back through `fixed`, so the user fills in the details but
    // cannot change the outcome picked in the menu.
    const outcomes = OUTCOMES.map(({ islem, ...outcome }) =>
      rowAction<TahsilatSozu>(
        outcome.title,
        () =>
          form.open({ ...outcome, contract: tahsilatSozuDurumIsle, row, context, fixed: () => ({ islem }) }),
        archive.editReason,
      ),
    );
    // Settled and archived promises keep only the archive action.
    return [...(isOpen(promise) ? outcomes : []), archive.action(promise)];
  }
  // Turning the archive on also resets the filter: 'acik' accepts active promises only, so
  // archived rows would be fetched and then hidden. Turning it off leaves the filter as it is.
  function showArchived(shows: boolean): void {
    setIncludeArchived(shows);
    if (shows) setFilter('tumu');
  }

  const add = (
    <AddAction label="Söz ekle" size={musteriId ? 'sm' : undefined} onClick={() => setAdding(true)} />
  );
  // The add button is placed in the table only for a single customer; otherwise the caller has to
  // place the returned `add` itself. The add form is mounted only while `adding` is true, so each
  // opening starts from blank values. The form drawer and archive dialog are drawn here too, and
  // row actions depend on them being rendered.
  const tables = (
    <div className="grid min-w-0 gap-4">
      <DataTable
        {...tabloDurumu(list)}
        data={shown}
        columns={COLUMNS}
        getRowId={idOf}
        caption="Tahsilat sözleri"
        storageKey="musteri.sozler"
        exportCompanyIds={[companyId]}
        rowActions={rowActions}
        actions={musteriId && add}
        toolbar={
          <div className="flex items-center gap-4">
            <div className="w-44">
              <OptionSelect
                id="soz-suzgeci"
                label="Gösterilen sözler"
                size="sm"
                options={labelOptions(SOZ_SUZGECLERI)}
                value={filter}
                onChange={setFilter}
              />
            </div>
            <ArchiveToggle checked={includeArchived} onChange={showArchived} />
          </div>
        }
        emptyState={
          <EmptyState
            compact
            title={list.data?.items.length ? 'Süzgece uyan söz yok' : 'Henüz söz yok'}
            description="Müşteri bir ödeme tarihi verdiğinde “Söz ekle” ile kaydedin."
          />
        }
      />
      {oranlar.length > 0 && (
        <section className="grid min-w-0 gap-2">
          <DataTable
            data={oranlar}
            columns={RATE_COLUMNS}
            getRowId={(row) => row.musteriId ?? row.unvan}
            caption="Söz tutma oranları"
            exportCompanyIds={[companyId]}
          />
          <NoteLines
            notes={[
              `Yalnız ilk tarihinden en çok ${PROMISE_KEEP_GRACE_DAYS.value} gün sonra, eksiksiz ödenen söz tutulmuş sayılır.`,
            ]}
          />
        </section>
      )}
      {adding && (
        <SozEkleFormu companyId={companyId} musteriId={musteriId} onClose={() => setAdding(false)} />
      )}
      {form.drawer}
      {archive.dialog}
    </div>
  );
  return { list, add, tables };
}

/**
 * Needs only the tables, because with a customer id they already contain the add button.
 */
export const CustomerPromises = ({ companyId, musteriId }: { companyId: string; musteriId: string }) =>
  usePromiseList(companyId, musteriId).tables;
