/*
 * Draws the fields of one wizard step that are visible in the present state. The state comes from
 * the caller, and each field sends a whole new state back through onChange, after which visibility
 * and errors are worked out anew. Errors are looked up by field key.
 */
import type { WizardDataStepId, WizardDefinition } from '../engine/definition.ts';
import { isFieldVisible, type WizardState } from '../engine/state.ts';
import { validateStep } from '../engine/validation.ts';
import { Section } from '../wizard-section.tsx';
import { WizardField } from './wizard-field.tsx';

/**
 * Keeps the order of the definition. A field's visibility depends on the state, so the list can
 * change after any answer.
 */
export const visibleFields = ({ fields }: WizardDefinition, state: WizardState, step: WizardDataStepId) =>
  fields.filter((field) => field.step === step && isFieldVisible(field, state));

interface Props {
  definition: WizardDefinition;
  state: WizardState;
  onChange(state: WizardState): void;
  step: WizardDataStepId;
  title: string;
  /** The user has tried to leave the step: its errors show. */
  attempted: boolean;
  disabled: boolean;
}

/** The questions of one step; nothing when it has none. */
export function StepFields({ step, title, attempted, ...wizard }: Props) {
  const fields = visibleFields(wizard.definition, wizard.state, step);
  // Returns before the section is drawn, so that no heading stands over an empty grid.
  if (!fields.length) return null;
  // Before the first attempt the map is empty and each field gets undefined as its error.
  const errors = attempted ? validateStep(wizard.definition, wizard.state, step) : {};
  return (
    <Section title={title}>
      <div className="grid gap-x-6 gap-y-5 xl:grid-cols-2">
        {fields.map((field) => (
          <WizardField key={field.key} field={field} error={errors[field.key]} {...wizard} />
        ))}
      </div>
    </Section>
  );
}
