/*
 * Offers the controlled fields for choosing a report, a template and a folder, along with the
 * grouping of reports by module that lists share. The value of each field is held by the caller
 * and comes back through onChange. Templates and the folder dialog are reached through the api
 * here, so a caller passes no data for them.
 */
import { useId } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { FormField } from '#kit/form/form-field.tsx';
import type { Option } from '#kit/form/option-select.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '#kit/primitives/select.tsx';
import { useApiMutation, useApiQuery } from '#renderer/app/api/hooks.ts';
import { MODULE_IDS, MODULE_LABELS } from '#shared/access/modules.ts';
import type { CatalogReport } from '#shared/contracts/rapor/rapor.ts';
import { ALL_REPORTS_CODE } from '#shared/rapor/codes.ts';

/** No template is named, so the report's default counts. */
export const AUTO_TEMPLATE = '__otomatik__';

/**
 * Groups follow the order of MODULE_IDS and reports keep their own order within a group; modules
 * without a report are dropped, so no bare heading appears. The type parameter hands callers back
 * their own fuller report type.
 */
export const groupByModule = <Report extends Pick<CatalogReport, 'moduleId'>>(reports: readonly Report[]) =>
  MODULE_IDS.map((id) => ({
    label: MODULE_LABELS[id],
    reports: reports.filter(({ moduleId }) => moduleId === id),
  })).filter((group) => group.reports.length);

/**
 * The caller owns the value; a field shows what it is given and keeps no copy.
 */
interface Field {
  value: string;
  onChange(value: string): void;
  error?: string;
}

interface ReportProps extends Field {
  label: string;
  reports: readonly CatalogReport[];
  /** Stand before the reports. */
  first?: readonly Option[];
}

/**
 * The options in first stand outside the module groups, so their values must differ from the
 * report codes, since both come back through the same onChange.
 */
export function ReportSelect({ label, reports, first = [], value, onChange, error }: ReportProps) {
  const id = useId();
  return (
    <FormField {...{ label, error }} htmlFor={id} required>
      <Select value={value} onValueChange={onChange}>
        <SelectTrigger id={id} aria-label={label}>
          <SelectValue placeholder="Seçin" />
        </SelectTrigger>
        <SelectContent position="popper" align="start">
          {first.map((option) => (
            <SelectItem key={option.value} value={option.value}>
              {option.label}
            </SelectItem>
          ))}
          {groupByModule(reports).map((group) => (
            <SelectGroup key={group.label}>
              <SelectLabel>{group.label}</SelectLabel>
              {group.reports.map(({ code, title }) => (
                <SelectItem key={code} value={code}>
                  {title}
                </SelectItem>
              ))}
            </SelectGroup>
          ))}
        </SelectContent>
      </Select>
    </FormField>
  );
}

/**
 * The automatic choice is a marker and no template id: a caller has to turn AUTO_TEMPLATE into "no
 * template" before sending it, as the request form does with undefined.
 */
export function TemplateSelect({ reportCode, ...field }: Field & { reportCode: string }) {
  const { data = [] } = useApiQuery('rapor.templateList', {});
  // Keeps templates made for this report and those made for all reports; one tied to another
  // report is left out. Until the list arrives, only "Otomatik" can be chosen.
  const fitting = data.filter((template) => [ALL_REPORTS_CODE, reportCode].includes(template.reportCode));
  const options = [
    { value: AUTO_TEMPLATE, label: 'Otomatik' },
    ...fitting.map(({ id, name }) => ({ value: id, label: name })),
  ];
  return <SelectField label="Şablon" options={options} {...field} />;
}

interface FolderProps extends Field {
  label: string;
  /** What holds while none is chosen; without it a folder is required. */
  emptyText?: string;
}

/**
 * The path cannot be typed, only picked. Giving emptyText does three things: the field stops being
 * required, the text stands in for a missing folder, and a chosen folder can be removed again,
 * which reports ''.
 */
export function FolderField({ label, emptyText, value, onChange, error }: FolderProps) {
  const id = useId();
  const pick = useApiMutation('rapor.pickFolder', {
    // An answer without a folder leaves the present value as it was.
    onSuccess: ({ folder }) => folder && onChange(folder),
    onError: notifyError,
  });
  return (
    <FormField {...{ label, error }} htmlFor={id} required={!emptyText}>
      <div className="flex items-center gap-2">
        <span className="min-w-0 flex-1 text-muted text-sm wrap-anywhere">
          {value || (emptyText ?? 'Seçilmedi')}
        </span>
        <Button id={id} variant="outline" size="sm" disabled={pick.isPending} onClick={() => pick.mutate({})}>
          Klasör seç…
        </Button>
        {emptyText && value && (
          <Button variant="ghost" size="sm" onClick={() => onChange('')}>
            Kaldır
          </Button>
        )}
      </div>
    </FormField>
  );
}
