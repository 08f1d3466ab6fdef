/*
 * Draws one field with its label, help, input and the extra rows that its stored entry calls for:
 * source, reason for a change, renewed confirmation, and the note on an unknown value. The entry
 * is read from the wizard state by the field's key. Nothing is kept here: each control builds a
 * new state through setFieldValue or setFieldUnknown and hands it to onChange, and the next render
 * shows the outcome.
 */
import { CheckIcon } from 'lucide-react';
import { useId } from 'react';
import { CheckField, TextField } from '../../fields/controlled-fields.tsx';
import { FormField } from '../../form/form-field.tsx';
import { HelpBubble } from '../../help/help-bubble.tsx';
import { Button } from '../../primitives/button.tsx';
import type { WizardDefinition, WizardFieldDefinition } from '../engine/definition.ts';
import { displayValue } from '../engine/progress.ts';
import { sourceText } from '../engine/result.ts';
import {
  EMPTY_FIELD,
  fieldOf,
  isFieldRequired,
  isFilled,
  needsReason,
  setFieldUnknown,
  setFieldValue,
  type WizardState,
} from '../engine/state.ts';
import { FieldInput } from './field-input.tsx';
import { GuideText } from './guide-text.tsx';

interface Props {
  definition: WizardDefinition;
  field: WizardFieldDefinition;
  state: WizardState;
  onChange(state: WizardState): void;
  error?: string | undefined;
  disabled: boolean;
}

/** One question of a wizard, with all that can be said about its answer. */
export function WizardField({ definition, field, state, onChange, error, disabled }: Props) {
  // Ties the label to the control. The id is unique to each mounted field, so the same key can
  // stand twice on a page.
  const id = useId();
  const { key, label, allowUnknown } = field;
  const current = fieldOf(state, key);
  // Serves three controls: the input sends a new value without a reason, the reason box sends the
  // present value with the new reason, and the 'Değer doğru' button sends the present value again
  // to confirm it.
  const set = (value: string, reason?: string) =>
    onChange(setFieldValue(definition, state, key, value, { reason }));
  // The checkbox passes only the flag. The note box passes true with each change, so that typing a
  // note keeps the field unknown.
  const setUnknown = (unknown: boolean, note?: string) =>
    onChange(setFieldUnknown(definition, state, key, unknown, note));
  // An unknown value locks the input but not the checkbox, or the user could not take it back. The
  // source line gives way once there is an override. The former value is spread over EMPTY_FIELD
  // because displayValue expects a whole entry, not bare text. When an error is shown, the
  // sentence about the changed field is left out, but the confirming button stays.
  return (
    <div data-wizard-field={key} className="grid content-start gap-2">
      <FormField label={label} htmlFor={id} required={isFieldRequired(field, state)} error={error}>
        <div className="flex items-center gap-1">
          <FieldInput
            field={field}
            id={id}
            value={current.value}
            disabled={disabled || current.unknown}
            onChange={set}
          />
          <HelpBubble title={label}>
            <GuideText field={field} />
          </HelpBubble>
        </div>
      </FormField>
      {current.source && isFilled(current) && !current.override && (
        <p className="text-muted text-xs">{sourceText(current)}</p>
      )}
      {current.override && needsReason(current) && (
        <TextField
          label="Değişikliğin gerekçesi"
          hint={`Önceden doldurulan değer: ${displayValue(field, { ...EMPTY_FIELD, value: current.override.previous })}`}
          required
          value={current.override.reason}
          disabled={disabled}
          onChange={(reason) => set(current.value, reason)}
        />
      )}
      {current.needsReview && (
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1 text-sm text-warning">
          {!error && 'Bağlı olduğu bir alan değişti.'}
          <Button variant="outline" size="sm" disabled={disabled} onClick={() => set(current.value)}>
            <CheckIcon />
            Değer doğru
          </Button>
        </div>
      )}
      {allowUnknown && (
        <CheckField
          label="Bilmiyorum / belge bekleniyor"
          checked={current.unknown}
          disabled={disabled}
          onChange={setUnknown}
        />
      )}
      {current.unknown && (
        <TextField
          label="Beklenen belge"
          placeholder="Örneğin banka dekontu"
          value={current.unknownNote}
          disabled={disabled}
          onChange={(note) => setUnknown(true, note)}
        />
      )}
    </div>
  );
}
