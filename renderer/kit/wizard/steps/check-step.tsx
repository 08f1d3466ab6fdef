/*
 * Checks the whole input and shows one of two views. If validation finds issues, they are listed
 * alone; otherwise a notice appears, followed by the fields still awaiting information. Both lists
 * go through the same rows, whose buttons pass a field key to onJump, so that the caller can lead
 * the user there.
 */
import { Notice } from '../../fields/notice.tsx';
import { Button } from '../../primitives/button.tsx';
import type { WizardDefinition, WizardIssue } from '../engine/definition.ts';
import { canAdvance } from '../engine/progress.ts';
import type { WizardState } from '../engine/state.ts';
import { missingFields, validateAll } from '../engine/validation.ts';
import { Section } from '../wizard-section.tsx';

interface Props {
  definition: WizardDefinition;
  state: WizardState;
  /** Said when nothing is wrong. */
  ready: string;
  /** Leads to the field of that key. */
  onJump(key: string): void;
}

/** What is wrong or open in the whole input, before it is calculated. */
export function CheckStep({ definition, state, ready, onJump }: Props) {
  // Runs over the definition and state at each render, so a corrected field leaves the list
  // without further steps.
  const issues = validateAll(definition, state);
  if (issues.length) return <Issues issues={issues} onJump={onJump} />;
  // A warning takes the place of the ready text and also sets the tone of the notice.
  const { warning } = canAdvance(definition, state);
  // An empty note counts as none: label 'Kira', note '' and whereToFind 'Sözleşme' give 'Kira:
  // Sözleşme'.
  const open = missingFields(definition, state).map(({ key, label, note, whereToFind }) => ({
    key,
    text: `${label}: ${note || whereToFind}`,
  }));
  return (
    <>
      <Notice tone={warning ? 'warning' : 'info'}>{warning ?? ready}</Notice>
      {open.length > 0 && (
        <Section title="Beklenen bilgiler">
          <FieldLinks entries={open} onJump={onJump} />
        </Section>
      )}
    </>
  );
}

/**
 * Takes a finished list, so it can show issues from elsewhere too. It doesn't test for an empty
 * one: check the length first, or the heading stands alone.
 */
export function Issues({ issues, onJump }: { issues: readonly WizardIssue[]; onJump(key: string): void }) {
  return (
    <Section title="Düzeltilecekler">
      <FieldLinks entries={issues.map(({ key, message }) => ({ key, text: message }))} onJump={onJump} />
    </Section>
  );
}

interface LinksProps {
  entries: readonly { key: string; text: string }[];
  onJump(key: string): void;
}

/**
 * The row key joins field key and text, because one field may have several entries. Two entries
 * alike in both would clash.
 */
function FieldLinks({ entries, onJump }: LinksProps) {
  return (
    <ul className="grid divide-y">
      {entries.map(({ key, text }) => (
        <li
          key={`${key}:${text}`}
          className="flex items-start justify-between gap-4 py-2 first:pt-0 last:pb-0"
        >
          <span className="min-w-0">{text}</span>
          <Button variant="link" className="text-sm" onClick={() => onJump(key)}>
            Alana git
          </Button>
        </li>
      ))}
    </ul>
  );
}
