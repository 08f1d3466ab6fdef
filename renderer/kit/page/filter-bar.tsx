/*
 * Draws one control for each filter definition and keeps no values itself. A change in a control
 * copies the current set with one key replaced and hands it to `onChange`; the caller stores it
 * and passes it back as `values`. `dayIn` and `isNarrowed` read the same set for whoever runs the
 * list.
 */
import { SearchIcon } from 'lucide-react';
import { isIsoDate } from '#shared/dates/iso-date.ts';
import { type Option, OptionSelect } from '../form/option-select.tsx';
import { Switch } from '../primitives/choice.tsx';
import { Input, Label } from '../primitives/input.tsx';

/** A filter of a list. Its values are those of the screen's address: texts, and true for what is switched on. */
export type FilterDefinition =
  | { kind: 'search'; key: string; label: string }
  | { kind: 'select'; key: string; label: string; emptyLabel: string; options: readonly Option[] }
  | { kind: 'day'; key: string; label: string }
  | { kind: 'toggle'; key: string; label: string };

export type FilterValues = Readonly<Record<string, string | boolean | undefined>>;

interface Props {
  filters: readonly FilterDefinition[];
  values: FilterValues;
  /** Receives the whole new set. */
  onChange(values: FilterValues): void;
}

/**
 * A missing key or a boolean reads as an empty text, so the inputs get a string on every render
 * and stay controlled.
 */
const textOf = (values: FilterValues, key: string) => {
  const value = values[key];
  return typeof value === 'string' ? value : '';
};

/** A day that is still being typed filters nothing. */
export function dayIn(values: FilterValues, key: string): string | undefined {
  const text = textOf(values, key);
  return isIsoDate(text) ? text : undefined;
}

/** Whether the list may be empty for its filters' sake; the switch for archived records shows more, not less. */
export const isNarrowed = (filters: readonly FilterDefinition[], values: FilterValues): boolean =>
  filters.some(({ key }) => key !== 'arsiv' && values[key]);

/**
 * Keys must differ within `filters`: each is both the React key and the place of the value in the
 * set.
 */
export function FilterBar({ filters, values, onChange }: Props) {
  return (
    <div data-slot="filter-bar" className="flex flex-wrap items-center gap-3">
      {filters.map((filter) => (
        <Filter key={filter.key} {...{ filter, values, onChange }} />
      ))}
    </div>
  );
}

function Filter({ filter, values, onChange }: Omit<Props, 'filters'> & { filter: FilterDefinition }) {
  const { key } = filter;
  // A cleared filter stays in the set as an empty text or false, which `isNarrowed` counts as off.
  const change = (value: string | boolean) => onChange({ ...values, [key]: value });
  // The kind decides which fields exist, such as `options` for a select. A new kind needs its own
  // case here, or it draws nothing.
  switch (filter.kind) {
    // The field may grow with its label so that the placeholder fits: 40 characters allow 36ch
    // plus 3rem, and a short label still gets 14rem.
    case 'search':
      return (
        <div
          className="relative grow basis-40"
          style={{ maxWidth: `max(14rem, calc(${filter.label.length} * 0.9ch + 3rem))` }}
        >
          <SearchIcon aria-hidden className="absolute top-2 left-2.5 size-4 text-muted" />
          <Input
            type="search"
            aria-label={filter.label}
            placeholder={filter.label}
            className="h-8 pl-8 text-sm"
            value={textOf(values, key)}
            onChange={(event) => change(event.target.value)}
          />
        </div>
      );
    case 'select':
      return (
        <div className="max-w-44 grow basis-32">
          <OptionSelect
            id={`suzgec-${key}`}
            label={filter.label}
            size="sm"
            value={textOf(values, key)}
            onChange={change}
            options={filter.options}
            emptyLabel={filter.emptyLabel}
          />
        </div>
      );
    case 'day':
      return (
        <Input
          type="date"
          aria-label={filter.label}
          title={filter.label}
          className="h-8 w-36 text-sm tabular-nums"
          value={textOf(values, key)}
          onChange={(event) => change(event.target.value)}
        />
      );
    // Only a real true switches it on; a text under the same key leaves it off.
    case 'toggle':
      return (
        <Label className="flex items-center gap-2 font-normal">
          <Switch checked={values[key] === true} onCheckedChange={change} />
          {filter.label}
        </Label>
      );
  }
}
