/*
 * Defines the columns in which versions of legal parameters are listed, and the texts for their
 * value and validity. The list of columns is built by a function because the name cell depends on
 * marks that may still be undefined. Where a cell shows more than one value, the column keeps a
 * simpler accessor and, for name and validity, a separate export text. The two text helpers are
 * exported, so a change to their wording shows wherever else they are used.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import type { mevzuatParametreIsaretleri } from '#shared/contracts/mevzuat/esleme.ts';
import { parameterCategoryLabel } from '#shared/parametre/categories.ts';
import { formatParameterValue } from '#shared/parametre/format-value.ts';
import type { ParameterRecord } from '#shared/parametre/parameter-record.ts';
import type { ParameterStateKind } from '#shared/parametre/versions.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { ArrowLink } from '../../../app/links/arrow-link.tsx';

/**
 * The Record type requires a tone for each state kind, so a kind added to ParameterStateKind fails
 * to compile until it gets one here.
 */
const STATE_TONES: Readonly<Record<ParameterStateKind, Tone>> = {
  yerlesik: 'neutral',
  paket: 'info',
  duzenlenmis: 'accent',
  onayli: 'success',
  dogrulanmali: 'warning',
  pasif: 'system',
};

export const valueText = ({ valueType, value, unit }: ParameterRecord) =>
  formatParameterValue(valueType, value, unit);

/**
 * A missing effectiveTo means that no end is known, and the range then closes with süresiz.
 */
export const validityText = ({ validFrom, effectiveTo }: ParameterRecord) =>
  `${formatDateTR(validFrom)} – ${effectiveTo ? formatDateTR(effectiveTo) : 'süresiz'}`;

type Isaretler = ResultOf<typeof mevzuatParametreIsaretleri>;

/** `marks`: the codes whose articles have changed since somebody last looked. */
export const versionColumns = (marks: Isaretler | undefined): readonly DataColumn<ParameterRecord>[] => [
  {
    id: 'name',
    header: 'Parametre',
    // The column's value is the name alone; the code joins it only in the cell and in the export.
    accessorFn: ({ name }) => name,
    cell: ({ name, code }) => {
      // Marks are matched by code, so every listed version of a marked parameter shows the same
      // link. The count is added only above one: 3 gives “(3 değişiklik)”, while 1 shows just the
      // label.
      const mark = marks?.isaretler.find(({ kod }) => kod === code);
      return (
        <div title={name}>
          <div className="truncate">{name}</div>
          <div className="truncate font-mono text-muted text-xs">{code}</div>
          {marks && mark && (
            <div className="text-xs" title={mark.ozet}>
              <ArrowLink link={{ path: marks.eslemeRotasi }}>
                {marks.etiket}
                {mark.etkiSayisi > 1 && ` (${mark.etkiSayisi} değişiklik)`}
              </ArrowLink>
            </div>
          )}
        </div>
      );
    },
    meta: { alwaysShown: true, maxWidth: '18rem', exportValue: ({ name, code }) => `${name} (${code})` },
  },
  {
    id: 'value',
    header: 'Değer',
    accessorFn: valueText,
    enableSorting: false,
    meta: { align: 'right', maxWidth: '11rem' },
  },
  {
    id: 'validity',
    header: 'Yürürlük',
    // The value is the raw start date, not the range the reader sees, and the export takes the
    // full range from validityText.
    accessorFn: ({ validFrom }) => validFrom,
    cell: (version) => (
      <div>
        <div className="tabular-nums">{validityText(version)}</div>
        {!version.isCurrent && <div className="text-muted text-xs">Bugün yürürlükte değil</div>}
      </div>
    ),
    meta: { exportValue: validityText },
  },
  {
    id: 'state',
    header: 'Durum',
    accessorFn: ({ stateLabel }) => stateLabel,
    // A conflict is tested first and hides the ordinary state, whatever that is. The accessor is
    // not affected and still gives stateLabel.
    cell: ({ conflict, stateKind, stateLabel }) =>
      conflict ? (
        <StatusBadge
          tone="danger"
          label="Çelişiyor"
          description="Aynı gün başlayan başka bir sürüm farklı değer taşıyor."
        />
      ) : (
        <StatusBadge tone={STATE_TONES[stateKind]} label={stateLabel} />
      ),
  },
  { id: 'category', header: 'Kategori', accessorFn: ({ category }) => parameterCategoryLabel(category) },
  { id: 'basis', header: 'Dayanak', accessorFn: ({ basis }) => basis, meta: { maxWidth: '16rem' } },
];
