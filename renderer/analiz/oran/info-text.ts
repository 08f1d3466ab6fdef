/*
 * Puts ratio information into words, both as short pieces for the window and as one plain text for
 * copying. The plain text is built from the same pieces, so a changed wording reaches both the
 * screen and the copy.
 */
import type { RatioInfoDto } from '#shared/contracts/oran/oran-bilgi.ts';

type Action = RatioInfoDto['whatToDo'][number];

/**
 * Typed by the source of an action, so a new source does not compile until it has a label.
 */
const RATIO_INFO_ACTION_SOURCE_LABELS: Readonly<Record<Action['source'], string>> = {
  genel: 'Genel kural',
  yorum: 'Öneri',
  plan: 'Eylem planı',
};

/**
 * A plan action with a horizon of 30 reads "30 gün"; without a horizon it falls back to the label
 * of its source.
 */
export const actionBadge = ({ source, horizon }: Action): string =>
  source === 'plan' && horizon ? `${horizon} gün` : RATIO_INFO_ACTION_SOURCE_LABELS[source];

export const idealText = ({ idealBand }: RatioInfoDto): string =>
  idealBand ? `İyi bant ${idealBand.rangeText} (${idealBand.meaning})` : 'Bantsız gösterge';

/** Why the company has no value. */
export const missingText = ({ notApplicable, missingReason }: RatioInfoDto): string | null =>
  notApplicable ? `Uygulanmaz — ${notApplicable}` : missingReason;

/** What the window tells, for a letter or a note. */
export function ratioInfoPlainText(info: RatioInfoDto): string {
  // Parts that are null, such as an absent comment or company line, are filtered out before
  // joining, so they leave no blank lines.
  const { name, groupLabel, shortDescription, formulaText, thresholdBadge, comment } = info;
  return [
    `${name} (${groupLabel})`,
    `Nedir: ${shortDescription} Formül: ${formulaText}.`,
    `Olması gereken: ${idealText(info)} — ${thresholdBadge}.`,
    companyLine(info),
    comment && `Ne anlama geliyor: ${comment.durum} ${comment.kanit} ${comment.neden} ${comment.etki}`,
    'Ne yapmalı:',
    ...info.whatToDo.map((action) => `- [${actionBadge(action)}] ${action.text}`),
    info.disclaimer,
  ]
    .filter(Boolean)
    .join('\n');
}

function companyLine(info: RatioInfoDto): string | null {
  const { current, previous, context } = info;
  const missing = missingText(info);
  // Without a current value the line gives only the reason, or nothing when there is none; a
  // previous value is not mentioned then.
  if (!current) return missing && `Bu şirkette: ${missing}`;
  const band = current.bandLabel ? `, ${current.bandLabel} bandı` : '';
  const change = previous?.changeText ? ` (değişim ${previous.changeText})` : '';
  const before = previous ? `; önceki dönem ${previous.valueText}${change}` : '';
  // With a value of 1,45 in band "İyi", a run labelled "2024" and 1,20 before, it reads "Bu
  // şirkette (2024): 1,45, İyi bandı; önceki dönem 1,20."
  return `Bu şirkette (${context.runLabel}): ${current.valueText}${band}${before}.`;
}
