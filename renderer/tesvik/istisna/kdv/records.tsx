/*
 * Lists a company's saved results and, in a second table, the machines recorded under them. Both
 * tables come from one query: the machines are flattened out of the runs, and each keeps its run
 * because forms and permission checks need the two together. Row actions open the contract drawer,
 * the status dialog or the detail window, or hand the run back to the caller for its wizard. The
 * drawer and the dialog belong to hooks and are rendered at the end of the component; without that
 * their actions would show nothing.
 */
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import type { RowAction } from '#kit/table/row-actions-menu.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { KdvMachine, KdvRun } from '#shared/contracts/tesvik/istisna/kdv.ts';
import { takesMachines } from '#shared/tesvik/istisna/kdv/exempt-machines.ts';
import { VERDICT_LABELS, WATCH_STATE_LABELS } from '#shared/tesvik/istisna/kdv/result.ts';
import {
  KDV_WIZARD_LABELS,
  MACHINE_EVENT_LABELS,
  MACHINE_KIND_LABELS,
} from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import { useIstisnaStatusChange } from '../frame.tsx';
import { eventForm, machineForm } from './machine-form.ts';
import { ResultDetail, VERDICT_TONES, WATCH_TONES, WatchBadge } from './result-detail.tsx';

const ofRun = columnsOf<KdvRun>();
/**
 * Most values sit on the run itself. The amount still to be verified is read from the snapshot, so
 * it is undefined for a run whose snapshot is null.
 */
const RUN_COLUMNS = [
  ofRun.text('Kayıt', ({ title }) => title, { givesWay: false }),
  ofRun.text('Sihirbaz', ({ wizard }) => KDV_WIZARD_LABELS[wizard], { givesWay: true }),
  ofRun.date('İşlem', ({ calcDate }) => calcDate),
  ofRun.status(VERDICT_LABELS, ({ verdict }) => verdict, 'Sonuç', VERDICT_TONES),
  ofRun.money('İstisna bedel', ({ exemptBaseMinor }) => exemptBaseMinor),
  ofRun.figure('Doğrulanmalı bedel', ({ snapshot }) => snapshot?.pendingBase, { givesWay: true }),
  ofRun.money('Hesaplanacak KDV', ({ calculatedVatMinor }) => calculatedVatMinor, { givesWay: true }),
  {
    id: 'İzleme',
    header: 'İzleme',
    // The column's value is the plain label, while `cell` below only decides how it is drawn.
    accessorFn: ({ machineOverall }: KdvRun) => WATCH_STATE_LABELS[machineOverall],
    // A run without any watching gets a dash, so that badges stand out only where there is a state
    // to follow.
    cell: ({ machineOverall }: KdvRun) =>
      machineOverall === 'izleme_yok' ? '—' : <WatchBadge state={machineOverall} />,
    meta: { givesWay: false },
  },
  ofRun.text('Beyan satırı', ({ filingLineCode }) => filingLineCode),
  ofRun.text('Proje', ({ projectLabel }) => projectLabel),
  ofRun.text('Teşvik belgesi', ({ certificateLabel }) => certificateLabel),
];

/**
 * One row of the machine table. The run travels with the machine because its title, id and archive
 * status are needed there.
 */
interface MachineOfRun {
  machine: KdvMachine;
  run: KdvRun;
}

/**
 * Gives a range when both dates are known. A watched machine lacking a date counts as unlimited,
 * unless its state is 'hesaplanamadi': there the period could not be worked out, and calling it
 * endless would mislead. For example, watched with no end date and state 'izleniyor' gives
 * 'Süresiz'; the same with 'hesaplanamadi' gives null, as does an unwatched machine without dates.
 */
const windowOf = ({ watch: { watched, state, startDate, endDate } }: KdvMachine) =>
  startDate && endDate
    ? `${formatDate(startDate)} – ${formatDate(endDate)}`
    : watched && state !== 'hesaplanamadi'
      ? 'Süresiz'
      : null;

/**
 * Null without an event kind, even if a date is stored.
 */
const eventOf = ({ eventKind, eventDate }: KdvMachine) =>
  eventKind && `${MACHINE_EVENT_LABELS[eventKind]} · ${formatDate(eventDate)}`;

const ofMachine = columnsOf<MachineOfRun>();
/**
 * The last column shows the VAT that may be claimed only for watched machines; for the others it
 * is null rather than a figure that could be read as a debt.
 */
const MACHINE_COLUMNS = [
  {
    id: 'Makine',
    header: 'Makine',
    // Only the description is the column's value; the kind that the cell draws beneath it is not
    // part of it.
    accessorFn: ({ machine }: MachineOfRun) => machine.description,
    cell: ({ machine: { description, kind } }: MachineOfRun) => (
      <>
        {description}
        <span className="block text-muted text-xs">{MACHINE_KIND_LABELS[kind]}</span>
      </>
    ),
    meta: { maxWidth: '18rem' },
  },
  ofMachine.text('Kayıt', ({ run }) => run.title, { givesWay: true }),
  ofMachine.date('Alış', ({ machine }) => machine.purchaseDate, { givesWay: true }),
  ofMachine.money('Bedel', ({ machine }) => machine.amountMinor, { givesWay: true }),
  ofMachine.text('İzleme süresi', ({ machine }) => windowOf(machine), { givesWay: false }),
  ofMachine.status(WATCH_STATE_LABELS, ({ machine }) => machine.watch.state, 'Durum', WATCH_TONES),
  ofMachine.text('Olay', ({ machine }) => eventOf(machine), { givesWay: false }),
  ofMachine.figure('Aranacak KDV', ({ machine }) =>
    machine.watch.watched ? machine.watch.exposureVat : null,
  ),
];

interface Props {
  companyId: string;
  /**
   * Held by the parent, because it decides what the query asks for; the toggle in the toolbar only
   * reports a change.
   */
  archived: boolean;
  onArchivedChange(archived: boolean): void;
  /** Takes a run's input back into its wizard. */
  onReopen(run: KdvRun): void;
}

/** The saved results, and the machines that were bought under them. */
export function KdvRecords({ companyId, archived, onArchivedChange, onReopen }: Props) {
  // The archive switch is part of the query's parameters, so turning it fetches another list
  // instead of filtering the one at hand.
  const query = useApiQuery('istisna.kdvKayitlari', { companyId, includeArchived: archived });
  const { reasonFor } = usePermission();
  const form = useContractForm();
  const status = useIstisnaStatusChange();
  // `open` is kept apart from the run so that closing leaves the title and the content in place;
  // setting the whole state to null would remove the window at once. It is null until a run is
  // first shown.
  const [shown, setShown] = useState<{ run: KdvRun; open: boolean } | null>(null);
  const runs = query.data?.runs;
  // Undefined until the data arrives and empty when no run has machines; the second table is left
  // out in both cases.
  const machines = runs?.flatMap((run) => run.machines.map((machine) => ({ machine, run })));

  // Returns the text that disables an action, or null when it is allowed. A missing permission is
  // named first, then an archived record among those passed in. Machine actions pass both the
  // machine and its run, so an active machine under an archived run cannot be changed until the
  // run is active again.
  const writeReason = (...records: { status: string }[]) =>
    reasonFor('edit', 'tesvik') ??
    (records.some((record) => record.status === 'arsiv')
      ? 'Arşivdeki kayıt önce yeniden etkinleştirilmelidir.'
      : null);

  // Showing a result needs no edit right, so that action is never disabled. Adding a machine is
  // offered only where `takesMachines` agrees; it judges the run together with the snapshot's
  // components, or with an empty list when there is no snapshot.
  const runActions = (run: KdvRun): readonly RowAction<KdvRun>[] => [
    { label: 'Sonucu göster', onSelect: () => setShown({ run, open: true }) },
    {
      label: 'Sihirbazda aç',
      disabledReason: run.input ? null : 'Bu kaydın girdisi artık okunamıyor.',
      // Reopening depends on the stored input, which can be null although the run's figures are
      // still listed; the action is then disabled with a reason.
      onSelect: () => onReopen(run),
    },
    ...(takesMachines({ ...run, components: run.snapshot?.components ?? [] })
      ? [
          {
            label: 'Makine ekle',
            disabledReason: writeReason(run),
            // Called without a machine, the form works in its adding mode: empty fields and no
            // reason asked.
            onSelect: () => form.open(machineForm(companyId, run)),
          },
        ]
      : []),
    status.action({ record: run, companyId, target: 'kdv', label: run.title }),
  ];
  const machineActions = ({ machine, run }: MachineOfRun): readonly RowAction<MachineOfRun>[] => [
    {
      label: 'Olay kaydet',
      disabledReason: writeReason(machine, run),
      onSelect: () => form.open(eventForm(companyId, run, machine)),
    },
    {
      label: 'Düzenle',
      disabledReason: writeReason(machine, run),
      // The same form as for adding, but the third argument fills it with the saved machine and
      // adds the reason field.
      onSelect: () => form.open(machineForm(companyId, run, machine)),
    },
    status.action({ record: machine, companyId, target: 'makine', label: machine.description }),
  ];

  // The headline waits for the data, and the two advice cards also need at least one run, so an
  // empty page shows only the table's own hint. The detail window has a fallback text for a run
  // whose snapshot is null.
  return (
    <div className="grid grid-cols-1 gap-4">
      {query.data && <p className="font-medium">{query.data.headline}</p>}
      <DataTable
        {...tabloDurumu(query)}
        caption="Kayıtlı sonuçlar"
        storageKey="tesvik.istisna-kdv"
        data={runs}
        columns={RUN_COLUMNS}
        getRowId={({ id }) => id}
        exportCompanyIds={[companyId]}
        toolbar={<ArchiveToggle checked={archived} onChange={onArchivedChange} />}
        rowActions={runActions}
        onRowOpen={(run) => setShown({ run, open: true })}
        emptyState={
          <EmptyState
            compact
            title="Henüz kayıt yok"
            description="Sihirbaz sekmesinde bir işlem hesaplayıp sonucu kaydedin."
          />
        }
      />
      {machines && machines.length > 0 && (
        <DataTable
          caption="İstisnayla alınan makineler"
          storageKey="tesvik.istisna-kdv-makineler"
          data={machines}
          columns={MACHINE_COLUMNS}
          getRowId={({ machine }) => machine.id}
          exportCompanyIds={[companyId]}
          rowActions={machineActions}
        />
      )}
      {query.data && runs && runs.length > 0 && (
        <div className="grid items-start gap-4 lg:grid-cols-2">
          <Card title="Dikkat edilecekler">
            <BulletList items={query.data.attention} emptyText="Açık bir uyarı görünmüyor." />
          </Card>
          <Card title="Sonraki adımlar">
            <BulletList items={query.data.next} emptyText="Bekleyen adım yok." />
          </Card>
        </div>
      )}
      {shown && (
        <PencereCercevesi
          size="lg"
          open={shown.open}
          onOpenChange={(open) => setShown({ ...shown, open })}
          title={shown.run.title}
          description={`${formatDate(shown.run.createdAt)} tarihinde kaydedildi; sonradan değişmez.`}
          footer={<Button onClick={() => setShown({ ...shown, open: false })}>Kapat</Button>}
        >
          {shown.run.snapshot ? (
            <ResultDetail result={shown.run.snapshot} />
          ) : (
            <p className="text-muted">Bu kaydın ayrıntısı artık okunamıyor; tutarları listededir.</p>
          )}
        </PencereCercevesi>
      )}
      {form.drawer}
      {status.dialog}
    </div>
  );
}
