/*
 * Draws the two choices of a report panel, which report and which format, as titled radio groups.
 * The caller holds the state: the current choice comes in as props and each change goes out
 * through a callback. Both groups share one row layout, and the format rows add a button that
 * saves in that format directly.
 */
import { DownloadIcon, LoaderCircleIcon } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import type { ModuleId } from '#shared/access/modules.ts';
import { REPORT_FORMAT_LABELS, type ReportFormat } from '#shared/rapor/formats.ts';
import { ActionButton } from '../page/action-button.tsx';
import { RadioGroup, RadioGroupItem } from '../primitives/choice.tsx';
import { Label } from '../primitives/input.tsx';
import type { RaporSecenegi } from './settings.ts';

/**
 * Keyed by the whole `ReportFormat` type, so a format added there doesn't compile until it has a
 * hint here.
 */
const FORMAT_HINTS: Readonly<Record<ReportFormat, string>> = {
  pdf: 'Yazdırıp göndermek için',
  xlsx: 'Rakamlarla çalışmak için',
  docx: 'Metni düzenlemek için',
  html: 'Tarayıcıda açmak için',
};

export function PanelSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="grid grid-cols-1 gap-1.5">
      <h3 className="font-medium text-muted text-xs">{title}</h3>
      {children}
    </section>
  );
}

type ChoiceProps = ComponentProps<'div'> & { value: string; label: string; hint?: string };

/**
 * `children` stand outside the label, so a click on a button there doesn't also choose the row.
 * The remaining props go to the outer box, after its `className`, so a `className` passed in would
 * replace the styling.
 */
function Choice({ value, label, hint, children, ...box }: ChoiceProps) {
  return (
    <div
      className="flex items-center rounded-md border pr-1 transition-colors hover:bg-hover has-data-[state=checked]:border-accent has-data-[state=checked]:bg-accent-soft"
      {...box}
    >
      <Label className="flex min-w-0 flex-1 items-start gap-2 px-2.5 py-1.5">
        <RadioGroupItem value={value} className="mt-0.5" />
        <span className="grid">
          {label}
          {hint && <span className="font-normal text-muted text-xs">{hint}</span>}
        </span>
      </Label>
      {children}
    </div>
  );
}

interface ReportProps {
  options: readonly RaporSecenegi[];
  index: number;
  onChange(index: number): void;
}

/**
 * Radio values are strings, so the position travels as text and is turned back: index 1 becomes
 * '1' and then 1 again. Titles serve as keys and must differ from each other.
 */
export function ReportChoice({ options, index, onChange }: ReportProps) {
  return (
    <PanelSection title="Rapor">
      <RadioGroup
        aria-label="Rapor"
        className="gap-1"
        value={String(index)}
        onValueChange={(value) => onChange(Number(value))}
      >
        {options.map(({ baslik, aciklama }, at) => (
          <Choice key={baslik} value={String(at)} label={baslik} hint={aciklama} />
        ))}
      </RadioGroup>
    </PanelSection>
  );
}

interface FormatProps {
  formats: readonly ReportFormat[];
  format: ReportFormat;
  /**
   * The format being saved now, or null when none is. While it is set, every save button is
   * disabled and only its own row shows the spinner.
   */
  busyFormat: ReportFormat | null;
  module: ModuleId;
  onChange(format: ReportFormat): void;
  onSave(format: ReportFormat): void;
}

/**
 * The radio group reports a plain string, so it is looked up in `formats` to get a typed value; an
 * unknown one leaves the current format. A row's button passes its own format to `onSave`, without
 * choosing that row first.
 */
export function FormatChoice({ formats, format, busyFormat, module, onChange, onSave }: FormatProps) {
  return (
    <PanelSection title="Biçim">
      <RadioGroup
        aria-label="Biçim"
        className="gap-1"
        value={format}
        onValueChange={(value) => onChange(formats.find((one) => one === value) ?? format)}
      >
        {formats.map((one) => {
          const label = REPORT_FORMAT_LABELS[one];
          return (
            <Choice key={one} data-bicim={one} value={one} label={label} hint={FORMAT_HINTS[one]}>
              <ActionButton
                variant="ghost"
                size="icon-sm"
                permission="export"
                module={module}
                data-testid={`rapor-penceresi-${one}`}
                aria-label={`${label} dosyasını kaydet`}
                title={`${label} dosyasını kaydet`}
                // The keyboard's way is the choice and the window's own button.
                tabIndex={-1}
                disabled={busyFormat !== null}
                className="text-muted"
                onClick={() => onSave(one)}
              >
                {busyFormat === one ? <LoaderCircleIcon className="animate-spin" /> : <DownloadIcon />}
              </ActionButton>
            </Choice>
          );
        })}
      </RadioGroup>
    </PanelSection>
  );
}
