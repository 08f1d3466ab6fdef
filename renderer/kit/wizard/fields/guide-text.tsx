/*
 * Lays out a field's help texts under fixed headings and leaves out the period and the example
 * when there is none.
 */
import type { WizardFieldDefinition } from '../engine/definition.ts';

/** Where the user finds a value and what he types. */
export function GuideText({ field }: { field: WizardFieldDefinition }) {
  // The full stop after the source is added below: source 'Banka' with period '2024' reads 'Banka.
  // Dönem: 2024.'
  const { whereToFind, whatToEnter, source, period, example } = field;
  return (
    <span className="grid gap-1.5">
      <span>
        <b>Nereden bulurum?</b> {whereToFind}
      </span>
      <span>
        <b>Ne girmeliyim?</b> {whatToEnter}
      </span>
      <span>
        <b>Veri kaynağı:</b> {source}.{period && ` Dönem: ${period}.`}
      </span>
      {example && (
        <span>
          <b>Örnek (gerçek veri değildir):</b> {example}
        </span>
      )}
    </span>
  );
}
