/*
 * Builds the TÜBİTAK part of the support report for one company. The active files are read as
 * states through buildTkdList, and everything shown is derived from those. One table across the
 * files comes first, then for each file its amounts and, if it has active claims, a table of them.
 * A company without files gets no sections at all, while attention and next steps are passed on
 * either way.
 */
import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import { figure } from '#shared/money/figure.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { RATE_ORIGIN_LABELS } from '#shared/tesvik/dosya/rate.ts';
import { TKD_CLAIM_STATUS_LABELS, TKD_STAGE_LABELS } from '#shared/tesvik/tubitak/codes.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { textTable } from '../../rapor/definitions/report-parts.ts';
import type { SupportFileReport } from '../dosya/report.ts';
import type { TkdState } from './state.ts';
import { buildTkdList } from './views.ts';

const isActive = ({ status }: { status: string }) => status === 'aktif';

/**
 * Used in the table and in the headings, so that the sections of a file can be matched with its
 * row.
 */
const nameOf = ({ project }: TkdState) => (project ? `${project.code} · ${project.title}` : 'Proje');

const filesSection = (states: readonly TkdState[]): ReportSection => ({
  type: 'table',
  heading: 'TÜBİTAK dosyaları',
  columns: [
    { key: 'name', label: 'Proje', weight: 2.4 },
    { key: 'program', label: 'Program', weight: 0.8 },
    { key: 'stage', label: 'Aşama' },
    { key: 'contract', label: 'Sözleşme' },
    { key: 'rate', label: 'Destek oranı', type: 'yuzde' },
    { key: 'origin', label: 'Oranın kaynağı', weight: 1.6 },
    { key: 'expected', label: 'Beklenen destek', type: 'para', weight: 1.2 },
  ],
  rows: states.map((state) => ({
    name: nameOf(state),
    program: state.program?.code ?? null,
    stage: TKD_STAGE_LABELS[state.file.stage],
    contract: state.file.contractDate && formatDateTR(state.file.contractDate),
    rate: state.rate.rateText,
    origin: RATE_ORIGIN_LABELS[state.rate.origin],
    expected: figureCell(toFigureDto(state.expected)),
  })),
});

function fileSections(state: TkdState): ReportSection[] {
  // Archived claims can still be among those of a state; they are left out here, and without an
  // active one the table is dropped.
  const claims = state.claims.filter(isActive);
  const { rows, refundedMinor } = state.amounts;
  // An extra row under the eight amounts, appended only if something was refunded. 300_00 in minor
  // units then reads "Kuruma iade edilen 300,00".
  const refunded = {
    label: 'Kuruma iade edilen',
    figure: figure(minorToDecimal(refundedMinor ?? 0), [], { unit: 'para' }),
  };
  // Issues of the severity "bilgi" are mere information and don't reach the column of obstacles
  // and warnings.
  return [
    {
      type: 'keyValue',
      heading: `${nameOf(state)}: sekiz tutar`,
      items: [...rows, ...(refundedMinor ? [refunded] : [])].map(({ label, figure: amount }) => ({
        label,
        type: 'para',
        value: figureCell(toFigureDto(amount)),
      })),
    },
    ...(claims.length
      ? [
          textTable(
            `${nameOf(state)}: destek talepleri`,
            { Talep: 1, Durum: 1, 'Karar yazısı': 1, 'Engel ve uyarılar': 4 },
            claims.map(({ claimNo, claimStatus, decisionRef, issues }) => [
              claimNo,
              TKD_CLAIM_STATUS_LABELS[claimStatus],
              decisionRef,
              eachOnce(issues.filter(({ severity }) => severity !== 'bilgi')),
            ]),
          ),
        ]
      : []),
  ];
}

/** A claim of fifty lines may lack the same paper on each. */
const eachOnce = (issues: readonly { message: string }[]): string =>
  [...Map.groupBy(issues, ({ message }) => message)]
    .map(([message, { length }]) => (length > 1 ? `${message} (${formatInteger(length)} gider)` : message))
    .join(' ');

export const tubitakReport: SupportFileReport = async (db, companyId, today) => {
  const options = { companyIds: [companyId], includeArchived: false, today };
  // The list is built in steps, and setImmediate between them lets other work of the process run,
  // so a company with many files doesn't block it.
  const { states, attention, next } = await withPauses(buildTkdList(db, options), setImmediate);
  // The report names a file by its project code alone; the longer name with the title is for the
  // sections.
  return {
    attention,
    next,
    files: states.map(({ file: { id, companyId: owner }, project }) => ({
      id,
      companyId: owner,
      name: project?.code ?? 'Proje',
    })),
    sections: states.length ? [filesSection(states), ...states.flatMap(fileSections)] : [],
  };
};
