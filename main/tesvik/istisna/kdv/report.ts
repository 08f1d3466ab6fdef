/*
 * Builds the VAT part of a company's exemption report out of its saved runs. One call of readRuns
 * supplies everything: the runs fill a table of results and a table of machines, while the notes
 * and watches that come with them give the warnings and the legal parameters. The tables only lay
 * out figures that are already worked out, so the report and the list of runs judge a machine by
 * the same rules.
 */
import type { KdvMachine, KdvRun } from '#shared/contracts/tesvik/istisna/kdv.ts';
import { mergeSummaries } from '#shared/parametre/uses.ts';
import type { ReportCell, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { VERDICT_LABELS, WATCH_STATE_LABELS } from '#shared/tesvik/istisna/kdv/result.ts';
import { KDV_WIZARD_LABELS, MACHINE_EVENT_LABELS } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { Db } from '../../../db/connection.ts';
import type { ExemptionReportPart } from '../report.ts';
import { readRuns } from './runs.ts';

/** A sum that the saved result doesn't have shows as awaited, not as empty. */
const sum = (minor: number | null): ReportCell => (minor === null ? { value: null, status: 'eksik' } : minor);

/**
 * Amounts come from the columns stored with the run, except the pending base, which is kept in the
 * snapshot alone: without a readable snapshot that cell is null. The carried and refund sums are
 * passed on as they are, so a missing one is null and not marked as awaited.
 */
const runsSection = (runs: readonly KdvRun[]): ReportSection => ({
  type: 'table',
  heading: 'KDV istisnası sonuçları',
  columns: [
    { key: 'title', label: 'Kayıt', weight: 2 },
    { key: 'wizard', label: 'Sihirbaz', weight: 2 },
    { key: 'date', label: 'İşlem', type: 'tarih' },
    { key: 'verdict', label: 'Sonuç' },
    { key: 'exempt', label: 'İstisna bedel', type: 'para' },
    { key: 'taxable', label: 'Vergili bedel', type: 'para' },
    { key: 'pending', label: 'Doğrulanmalı bedel', type: 'para' },
    { key: 'calculated', label: 'Hesaplanacak KDV', type: 'para' },
    { key: 'deductible', label: 'İndirilecek KDV', type: 'para' },
    { key: 'carried', label: 'Devreden KDV', type: 'para' },
    { key: 'refund', label: 'İadesi değerlendirilecek', type: 'para' },
    { key: 'line', label: 'Beyan satırı' },
  ],
  rows: runs.map((run) => ({
    title: run.title,
    wizard: KDV_WIZARD_LABELS[run.wizard],
    date: run.calcDate,
    verdict: VERDICT_LABELS[run.verdict],
    exempt: sum(run.exemptBaseMinor),
    taxable: sum(run.taxableBaseMinor),
    pending: run.snapshot && figureCell(run.snapshot.pendingBase),
    calculated: sum(run.calculatedVatMinor),
    deductible: sum(run.deductibleVatMinor),
    carried: run.carryForwardMinor,
    refund: run.refundEvalMinor,
    line: run.filingLineCode ?? 'Girilmedi',
  })),
});

/**
 * The event kind decides: without one the cell says so, whatever the date holds.
 */
const eventText = ({ eventKind, eventDate }: KdvMachine) =>
  eventKind ? `${MACHINE_EVENT_LABELS[eventKind]} · ${formatDate(eventDate)}` : 'Yok';

/**
 * Gives one row per machine and repeats the title of its run, so a run without machines adds no
 * row. The claim is filled only for a watched machine; the others get null instead of a figure.
 */
const machinesSection = (runs: readonly KdvRun[]): ReportSection => ({
  type: 'table',
  heading: 'İstisnayla alınan makineler',
  columns: [
    { key: 'machine', label: 'Makine', weight: 2 },
    { key: 'run', label: 'Kayıt', weight: 2 },
    { key: 'bought', label: 'Teslim', type: 'tarih' },
    { key: 'amount', label: 'Bedel', type: 'para' },
    { key: 'until', label: 'İzleme sonu', type: 'tarih' },
    { key: 'state', label: 'Durum' },
    { key: 'event', label: 'Olay' },
    { key: 'claim', label: 'Aranacak KDV', type: 'para' },
  ],
  rows: runs.flatMap(({ title, machines }) =>
    machines.map((machine) => ({
      machine: machine.description,
      run: title,
      bought: machine.purchaseDate,
      amount: sum(machine.amountMinor),
      until: machine.watch.endDate,
      state: WATCH_STATE_LABELS[machine.watch.state],
      event: eventText(machine),
      claim: machine.watch.watched ? figureCell(machine.watch.exposureVat) : null,
    })),
  ),
});

/**
 * The day moves the watch over the machines, not the saved results.
 */
export function kdvReportPart(db: Db, companyId: string, today: string): ExemptionReportPart {
  // Archived runs and machines aren't asked for, so they stay out of the tables, the records and
  // the parameters alike.
  const { runs, notes, watches } = readRuns(db, { companyId, today });
  return {
    sections: [runsSection(runs), machinesSection(runs)],
    notes,
    records: runs.map(({ id, title }) => ({
      name: title,
      place: { parametreler: { sekme: 'kayitlar' }, satir: id },
    })),
    parameters: mergeSummaries(...runs.flatMap(({ snapshot }) => snapshot ?? []), ...watches),
  };
}
