import { CalculatorIcon } from 'lucide-react';
import { type FormEvent, type ReactNode, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import type { FieldErrorMap } from '#kit/fields/field-conversion.ts';
import { Notice } from '#kit/fields/notice.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Stepper } from '#kit/steps/stepper.tsx';
import type { VergiOnerileri } from '#shared/contracts/vergi/vergi-hesap.ts';
import { toolPath } from '#shared/vergi/paths.ts';
import { VERGI_ARAC_TANIMLARI } from '#shared/vergi/tools.ts';
import { ArrowLink } from '../../../app/links/arrow-link.tsx';
import type { Values } from './fields.ts';
import { FormFields, hasError } from './form-fields.tsx';
import type { ToolForm } from './tool-form.ts';

interface Props {
  form: ToolForm;
  values: Values;
  onChange(values: Values): void;
  errors: FieldErrorMap;
  /** Why the last calculation was refused. */
  refusal: string | null;
  oneriler?: VergiOnerileri;
  busy: boolean;
  /** Gives what was refused, field by field. */
  onSubmit(): Promise<FieldErrorMap>;
  scope: string;
  actions: ReactNode;
}

export function FormCard({
  form,
  values,
  onChange,
  errors,
  refusal,
  oneriler,
  busy,
  onSubmit,
  scope,
  actions,
}: Props) {
  const { fields, wizard, note, related } = form;
  const [step, setStep] = useState(0);
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    const refused = await onSubmit();
    const faulty = fields.findIndex((field) => hasError([field], refused));
    if (faulty >= 0) setStep(faulty);
  };
  return (
    <Card title="Girdiler" description={scope} actions={actions} className="min-w-0">
      <form
        noValidate
        onSubmit={submit}
        data-indirimli-kv={wizard ? '' : undefined}
        className="grid min-w-0 grid-cols-1 gap-4"
      >
        {note && <Notice collapsible>{note}</Notice>}
        {related && (
          <p className="text-muted text-sm">
            {related.text}{' '}
            <ArrowLink link={{ path: toolPath(related.arac) }}>
              {VERGI_ARAC_TANIMLARI[related.arac].ad}
            </ArrowLink>
          </p>
        )}
        {wizard && <Stepper label="Hesap adımları" steps={fields.map(({ label }) => label)} current={step} />}
        <FormFields
          fields={wizard ? fields.slice(step, step + 1) : fields}
          {...{ values, onChange, errors }}
          context={{ form: values, oneriler }}
          prefix=""
        />
        {refusal && <Notice tone="warning">{refusal}</Notice>}
        <div className="sticky bottom-(--sticky-edge,0px) -m-4 mt-0 flex flex-wrap justify-end gap-2 rounded-b-lg border-t bg-surface px-4 py-3">
          {wizard && (
            <>
              <Button variant="outline" disabled={step === 0} onClick={() => setStep(step - 1)}>
                Geri
              </Button>
              <Button
                variant="outline"
                disabled={step === fields.length - 1}
                onClick={() => setStep(step + 1)}
              >
                İleri
              </Button>
            </>
          )}
          <Button type="submit" data-smoke="vergi-hesapla" disabled={busy}>
            <CalculatorIcon />
            Hesapla
          </Button>
        </div>
      </form>
    </Card>
  );
}
