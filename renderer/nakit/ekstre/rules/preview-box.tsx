/*
 * Shows what a rule would do before it is saved: how many lines it would touch, which ones it
 * would miss, and some sample lines. The rule input is turned into text and the query waits until
 * that text has stopped changing. A problem replaces the whole box, and a waiting notice stands in
 * until there is a first result.
 */
import { useSettled } from '#kit/fields/use-settled.ts';
import { Notice } from '#kit/form/notice.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger, formatMoneyMinor } from '#shared/text/display.ts';
import { className } from '../texts.ts';

/** Each preview reads all the company's statements. */
const TYPING_PAUSE_MS = 400;

export function OnizlemeKutusu({ input }: { input: OperationInput<'statementRules.preview'> }) {
  // The form builds a new input object for each preview, so comparing objects would always see a
  // change. The text is equal whenever the content is.
  const typed = JSON.stringify(input);
  // While someone types, the settled text lags behind the current one and the query stays off.
  // Typing "kira" without a pause therefore asks once, after the last letter, and not four times.
  const enabled = useSettled(typed, TYPING_PAUSE_MS) === typed;
  const { data, error } = useApiQuery('statementRules.preview', input, {
    enabled,
    keepsLast: true,
  });
  // A failed call comes first, then a problem reported within a successful answer. Either hides
  // the counts, so figures are not shown beside an error.
  const problem = error?.message ?? data?.problem;
  if (problem) return <Notice tone="danger">{problem}</Notice>;
  if (!data) return <Notice>Önizleme hesaplanıyor…</Notice>;
  const {
    statementCount,
    lineCount,
    affected,
    classChanges,
    shadowed,
    skippedManual,
    closedMonthWarning,
    scanNote,
  } = data;
  // Left out at 0. With 12 affected lines and 5 class changes the sentence ends in "12 satırını
  // etkiler (5 satırın sınıfı değişir)."
  const changes = classChanges ? ` (${classChanges} satırın sınıfı değişir)` : '';
  // The polite live region lets screen readers announce new counts without interrupting. The
  // counts below are compared with 0 because React would print a bare 0 in front of &&.
  return (
    <section
      aria-label="Önizleme"
      aria-live="polite"
      className="grid grid-cols-1 gap-2 rounded-md border bg-sunken p-3 text-sm"
    >
      <p className="font-medium">{`Bu kural ${statementCount} etkin ekstrenin ${formatInteger(lineCount)} satırından ${formatInteger(affected)} satırını etkiler${changes}.`}</p>
      {closedMonthWarning && <p className="text-danger">{closedMonthWarning}</p>}
      {scanNote && <p>{scanNote}</p>}
      {shadowed > 0 && (
        <p>{`${shadowed} satıra da uyuyor ama daha öncelikli bir kural o satırları alıyor; önceliği küçültürseniz bu satırlar da bu kurala geçer.`}</p>
      )}
      {skippedManual > 0 && (
        <p>{`${formatInteger(skippedManual)} satıra da uyuyor ama siz elle sınıflandırdığınız için dokunulmayacak.`}</p>
      )}
      {data.samples.map(({ lineId, txDate, description, amountMinor, currency, currentClass }) => (
        <div key={lineId} className="border-t pt-2 text-xs">
          <div className="flex gap-3 tabular-nums">
            {formatDate(txDate)}
            <span className="min-w-0 flex-1 truncate" title={description}>
              {description}
            </span>
            {formatMoneyMinor(amountMinor, currency)}
          </div>
          <div className="text-muted">{`şimdi: ${className(currentClass)}`}</div>
        </div>
      ))}
    </section>
  );
}
