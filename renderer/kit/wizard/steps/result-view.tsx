/*
 * Draws a finished result model from top to bottom: status and headline, calculation steps, next
 * actions, basis and the entered values. Nothing is calculated here; the model brings its values
 * as text. Steps, actions and basis vanish with their headings when empty, while the section of
 * entered values is always drawn. The parts hold no state and depend only on their props.
 */
import { ArrowRightIcon } from 'lucide-react';
import { StatusBadge } from '../../page/status-badge.tsx';
import type { Tone } from '../../page/tones.ts';
import type { CalcStep, NextAction, ResultInputRow, WizardResultModel } from '../engine/result.ts';
import { Section } from '../wizard-section.tsx';

/**
 * Typed by the model's status, so a status added there fails the type check until it has a tone
 * and a label here.
 */
const STATUS: Readonly<Record<WizardResultModel['status'], { tone: Tone; label: string }>> = {
  tam: { tone: 'success', label: 'Tam' },
  kismi: { tone: 'warning', label: 'Kısmi' },
  hesaplanamadi: { tone: 'neutral', label: 'Hesaplanmadı' },
};

/** What came out, from what it was computed, and what is left to do. */
export function ResultView({ result }: { result: WizardResultModel }) {
  // With the status 'hesaplanamadi' the steps are left out even if the model has some. The next
  // actions and the entered values still show, so the user sees what to do and what was taken in.
  const { status, headline, calcSteps, nextActions, inputs, basis } = result;
  return (
    <div className="grid gap-4">
      <div className="flex items-start gap-3">
        <StatusBadge {...STATUS[status]} />
        <p className="min-w-0 font-medium">{headline}</p>
      </div>
      {status !== 'hesaplanamadi' && <CalcSteps steps={calcSteps} />}
      <NextActions actions={nextActions} />
      {basis.length > 0 && (
        <Section title="Dayanak">
          <ul className="grid gap-1 text-sm">
            {basis.map((text, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a text may stand twice
              <li key={index}>{text}</li>
            ))}
          </ul>
        </Section>
      )}
      <Section title="Girilen bilgiler">
        <InputRows rows={inputs} />
      </Section>
    </div>
  );
}

/**
 * A null valueText marks a step without a value. Its row turns muted and shows missingReason, or
 * the fixed text if that is missing too: null with 'Kur yok' shows 'Kur yok'. An empty string is
 * not null and would be shown as it is.
 */
export function CalcSteps({ steps }: { steps: readonly CalcStep[] }) {
  if (!steps.length) return null;
  return (
    <Section title="Hesap adımları">
      <dl className="grid divide-y">
        {steps.map(({ label, valueText, missingReason, formula }, index) => (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: a step may stand twice
            key={index}
            className="flex flex-wrap items-baseline justify-between gap-x-6 py-2 first:pt-0 last:pb-0"
          >
            <dt className="min-w-0 flex-1 basis-60">
              {label}
              {formula && <span className="block text-muted text-xs">{formula}</span>}
            </dt>
            <dd className={valueText === null ? 'text-muted text-sm' : 'font-semibold tabular-nums'}>
              {valueText ?? missingReason ?? 'Hesaplanamadı.'}
            </dd>
          </div>
        ))}
      </dl>
    </Section>
  );
}

/**
 * Draws the actions in the order given. Rows are keyed by position since labels may repeat; that
 * holds as long as a row keeps no state of its own.
 */
export function NextActions({ actions }: { actions: readonly NextAction[] }) {
  if (!actions.length) return null;
  return (
    <Section title="Sonraki işlemler">
      <ul className="grid gap-3">
        {actions.map(({ label, detail }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a label may stand twice
          <li key={index} className="flex gap-2">
            <ArrowRightIcon aria-hidden className="mt-0.5 size-4 shrink-0 text-accent" />
            <div className="min-w-0">
              <p className="font-medium">{label}</p>
              <p className="text-muted text-sm">{detail}</p>
            </div>
          </li>
        ))}
      </ul>
    </Section>
  );
}

/**
 * Rows are keyed by field key, so a key may stand only once. The flag known changes just the
 * style: valueText is printed either way, and must carry the wording for an unknown value itself.
 * From the sm width on, label, value and source stand side by side; the override text goes under
 * the source.
 */
function InputRows({ rows }: { rows: readonly ResultInputRow[] }) {
  return (
    <dl className="grid divide-y text-sm">
      {rows.map(({ key, label, valueText, known, sourceText, overrideText }) => (
        <div key={key} className="grid gap-x-4 py-1.5 sm:grid-cols-[2fr_1fr_2fr]">
          <dt>{label}</dt>
          <dd className={known ? 'font-medium tabular-nums' : 'text-muted'}>{valueText}</dd>
          <dd className="text-muted">
            {sourceText}
            {overrideText && <span className="block text-xs">{overrideText}</span>}
          </dd>
        </div>
      ))}
    </dl>
  );
}
