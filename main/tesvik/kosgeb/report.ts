/*
 * Builds the KOSGEB part of a company's support file report. kosgebReport has the file list
 * computed with pauses in between, then lays out one table of all files, followed for each file by
 * its criteria, credits and supports. The builders for a single file return arrays, so that a file
 * with nothing to show adds no empty table. Archived credits and lines are left out of the rows.
 */
import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { SUPPORT_KIND_LABELS } from '#shared/tesvik/destek/catalogue.ts';
import {
  KOS_BANK_LABELS,
  KOS_CRITERION_LABELS,
  KOS_OUTCOME_LABELS,
  KOS_STAGE_LABELS,
  KOS_SUPPORT_STATE_LABELS,
} from '#shared/tesvik/kosgeb/codes.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { textTable } from '../../rapor/definitions/report-parts.ts';
import { isActive } from '../dosya/advice.ts';
import type { SupportFileReport } from '../dosya/report.ts';
import type { KosState } from './state.ts';
import { buildKosList } from './views.ts';

/**
 * A missing date passes through as null and is never handed to the formatter.
 */
const day = (date: string | null) => date && formatDateTR(date);

/**
 * The decision cell joins date and number and copes with either being absent, so a file with only
 * the number K-9 shows just that. A file without a programme keeps its row with a null in the
 * programme column.
 */
const filesSection = (states: readonly KosState[]): ReportSection =>
  textTable(
    'KOSGEB dosyaları',
    { Dosya: 2, Program: 2, Aşama: 1, Başvuru: 1, 'Kurul kararı': 1.4, 'Ön değerlendirme': 1.2 },
    states.map(({ file, program, assessment }) => [
      file.title,
      program?.name ?? null,
      KOS_STAGE_LABELS[file.stage],
      day(file.appliedOn),
      [day(file.decisionOn), file.decisionRef].filter(Boolean).join(' · '),
      KOS_OUTCOME_LABELS[assessment.status],
    ]),
  );

function criteriaSection({ file, assessment: { results } }: KosState): ReportSection[] {
  if (!results.length) return [];
  return [
    textTable(
      `${file.title}: ön değerlendirme`,
      { Ölçüt: 1.6, Sonuç: 1, Açıklama: 3, Dayanak: 1.2 },
      results.map(({ label, status, message, sourceRef }) => [
        label,
        KOS_CRITERION_LABELS[status],
        message,
        sourceRef,
      ]),
    ),
  ];
}

function creditsSection({ file, credits }: KosState): ReportSection[] {
  // Filtering comes before the length check, so a file whose credits are all archived gets no
  // heading either. The usable figure goes through toFigureDto first, unlike the totals in
  // supportsSection, which figureCell takes as they are.
  const active = credits.filter(({ credit }) => isActive(credit));
  if (!active.length) return [];
  return [
    {
      type: 'table',
      heading: `${file.title}: krediler`,
      columns: [
        { key: 'bank', label: 'Banka', weight: 1.4 },
        { key: 'status', label: 'Banka kararı', weight: 1.4 },
        { key: 'requested', label: 'Talep edilen', type: 'para' },
        { key: 'basis', label: 'KOSGEB kabulü', type: 'para' },
        { key: 'allocated', label: 'Banka tahsisi', type: 'para' },
        { key: 'usable', label: 'Kullanılabilir', type: 'para' },
      ],
      rows: active.map(({ credit, usable }) => ({
        bank: credit.bankName,
        status: KOS_BANK_LABELS[credit.bankStatus],
        requested: credit.requestedMinor,
        basis: credit.kosgebBasisMinor,
        allocated: credit.bankAllocatedMinor,
        usable: figureCell(toFigureDto(usable)),
      })),
    },
  ];
}

/**
 * Refund lines are listed among the supports but under a label of their own, since their
 * supportKind would pass them off as money received. The second table prints the totals held in
 * the state; adding up the rows above would not give the same where refunds are listed.
 */
function supportsSection({ file, supports, totals }: KosState): ReportSection[] {
  const lines = supports.flatMap(({ line }) => (isActive(line) ? line : []));
  if (!lines.length) return [];
  return [
    {
      type: 'table',
      heading: `${file.title}: destek kolları`,
      columns: [
        { key: 'element', label: 'Destek unsuru', weight: 1.8 },
        { key: 'kind', label: 'Destek kolu', weight: 1.4 },
        { key: 'state', label: 'Durum', weight: 1.2 },
        { key: 'official', label: 'Karar tutarı', type: 'para' },
        { key: 'paid', label: 'Ödenen', type: 'para' },
        { key: 'due', label: 'Beklenen tarih' },
      ],
      rows: lines.map((line) => ({
        element: line.element,
        kind: line.returnsLineId ? "KOSGEB'e iade" : SUPPORT_KIND_LABELS[line.supportKind],
        state: KOS_SUPPORT_STATE_LABELS[line.state],
        official: line.officialAmountMinor,
        paid: line.paidMinor,
        due: day(line.dueOn),
      })),
    },
    {
      type: 'table',
      heading: `${file.title}: destek kollarının toplamı`,
      columns: [
        { key: 'kind', label: 'Destek kolu', weight: 1.4 },
        { key: 'official', label: 'Karar tutarı', type: 'para' },
        { key: 'paid', label: 'Ödenen', type: 'para' },
      ],
      rows: totals.map(({ supportKind, official, paid }) => ({
        kind: SUPPORT_KIND_LABELS[supportKind],
        official: figureCell(official),
        paid: paid && figureCell(paid),
      })),
    },
  ];
}

export const kosgebReport: SupportFileReport = async (db, companyId, today) => {
  const options = { companyIds: [companyId], includeArchived: false, today };
  // withPauses is handed the promise form of setImmediate, so awaiting it between steps lets the
  // process serve other work while a long list is built.
  const { states, attention, next } = await withPauses(buildKosList(db, options), setImmediate);
  return {
    attention,
    next,
    files: states.map(({ file: { id, companyId: owner, title } }) => ({ id, companyId: owner, name: title })),
    sections: states.length
      ? [
          filesSection(states),
          ...states.flatMap((state) => [
            ...criteriaSection(state),
            ...creditsSection(state),
            ...supportsSection(state),
          ]),
        ]
      : [],
  };
};
