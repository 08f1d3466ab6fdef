// What changed between two revisions of a saved calculation.

import { z } from 'zod';
import { nullableText } from '../../../contracts/fields.ts';
import { FIGURE_STATUSES, type FigureStatus } from '../../../money/figure.ts';
import { PARAMETER_STATE_KINDS, sameValue } from '../../../parametre/versions.ts';
import { figureFormatSchema, type HesapFigure } from '../result.ts';

/**
 * `state` is stored with the snapshot but takes no part in the comparison, which looks at code,
 * start date, value and status.
 */
export const snapshotParameterSchema = z.object({
  code: z.string(),
  value: nullableText,
  validFrom: nullableText,
  status: z.string(),
  state: z.enum(PARAMETER_STATE_KINDS).nullable(),
});
export type SnapshotParameter = z.output<typeof snapshotParameterSchema>;

/**
 * Value and status lie directly on each figure here, not under `figure` as in HesapFigure, so that
 * figures and parameters both fit what `changed` asks of an entry.
 */
export interface SnapshotSide {
  engineVersion: string;
  asOf: string;
  figures: readonly (Pick<HesapFigure, 'key' | 'label' | 'format' | 'currency'> & {
    value: string | null;
    status: FigureStatus;
  })[];
  parameters: readonly SnapshotParameter[];
}

const status = z.enum(FIGURE_STATUSES);
/**
 * Null stands for the side that doesn't have this version.
 */
const version = snapshotParameterSchema.pick({ value: true, validFrom: true, status: true }).nullable();

export const snapshotDiffSchema = z.object({
  figures: z.array(
    z.object({
      key: z.string(),
      label: z.string(),
      /** Revisions of earlier versions don't tell. */
      format: figureFormatSchema.optional(),
      currency: nullableText.optional(),
      before: nullableText,
      after: nullableText,
      beforeStatus: status,
      afterStatus: status,
    }),
  ),
  parameters: z.array(
    z.object({
      code: z.string(),
      kind: z.enum(['degisti', 'eklendi', 'kalkti']),
      before: version,
      after: version,
    }),
  ),
  engineChanged: z.boolean(),
  asOfChanged: z.boolean(),
  identical: z.boolean(),
  summary: z.string(),
});
export type SnapshotDiff = z.output<typeof snapshotDiffSchema>;

/**
 * Null equals only null, and `sameValue` is reached only with two texts.
 */
const sameNumber = (a: string | null, b: string | null): boolean =>
  a === b || (a !== null && b !== null && sameValue(a, b));

/** The entries of both sides, paired by key, without those that stayed the same. */
function changed<Entry extends { value: string | null; status: string }>(
  before: readonly Entry[],
  after: readonly Entry[],
  keyOf: (entry: Entry) => string,
) {
  // `Map.groupBy` keeps the order of first appearance: the keys of `before` come first, then those
  // that only `after` has.
  return [...Map.groupBy([...before, ...after], keyOf)].flatMap(([key, entries]) => {
    // Either one is undefined when its side lacks the key.
    const [old, current] = [before, after].map((side) => side.find((entry) => keyOf(entry) === key));
    // An entry found on one side only is never the same, so additions and removals come through as
    // changes.
    const same = old && current && old.status === current.status && sameNumber(old.value, current.value);
    // `after` was concatenated last, so the last entry of a group is the current one if there is
    // one, else the old one. Labels therefore follow the newer revision.
    return same ? [] : entries.slice(-1).map((latest) => ({ key, latest, old, current }));
  });
}

export function diffSnapshots(before: SnapshotSide, after: SnapshotSide): SnapshotDiff {
  // A figure that one side lacks is reported there with a null value and the status 'eksik'.
  const figures = changed(before.figures, after.figures, ({ key }) => key).map(
    ({ key, latest, old, current }) => ({
      key,
      label: latest.label,
      format: latest.format,
      currency: latest.currency,
      before: old?.value ?? null,
      after: current?.value ?? null,
      beforeStatus: old?.status ?? 'eksik',
      afterStatus: current?.status ?? 'eksik',
    }),
  );
  // The start date is part of the key. A move from one version of a code to the next thus gives
  // two entries, 'kalkti' for the old and 'eklendi' for the new; 'degisti' is left for a version
  // with the same start whose value or status differs. The plain text comparison in the sort keeps
  // the order independent of the locale.
  const parameters = changed(
    before.parameters,
    after.parameters,
    ({ code, validFrom }) => `${code}|${validFrom ?? ''}`,
  )
    .sort((a, b) => (a.key < b.key ? -1 : 1))
    .map(({ latest, old, current }): SnapshotDiff['parameters'][number] => {
      // Counts only when one side is missing; with both present the kind is 'degisti'.
      const oneSided = current ? 'eklendi' : 'kalkti';
      return {
        code: latest.code,
        kind: old && current ? 'degisti' : oneSided,
        before: old ?? null,
        after: current ?? null,
      };
    });
  const engineChanged = before.engineVersion !== after.engineVersion;
  const asOfChanged = before.asOf !== after.asOf;
  // A new engine version or rule date alone is enough to make this false, even if every number
  // stayed the same.
  const identical = !figures.length && !parameters.length && !engineChanged && !asOfChanged;
  // The sentence on figures is always there, the others only if they apply. Two changed figures
  // and nothing else give '2 sayı değişti.', since the 0 and the false values are filtered out
  // before joining.
  const summary = identical
    ? 'Yeniden hesap önceki sonuçla aynı çıktı; sayı, parametre sürümü ve motor sürümü değişmedi.'
    : [
        figures.length ? `${figures.length} sayı değişti.` : 'Hiçbir sayı değişmedi.',
        parameters.length && `${parameters.length} parametre sürümü farklı.`,
        engineChanged && `Motor sürümü ${before.engineVersion} iken ${after.engineVersion} oldu.`,
        asOfChanged && 'Kural tarihi değişti.',
      ]
        .filter(Boolean)
        .join(' ');
  return { figures, parameters, engineChanged, asOfChanged, identical, summary };
}
