import { SelectField } from './controlled-fields.tsx';

const YEARS_BACK = 10;

interface Props {
  value: number;
  onChange(year: number): void;
  /** How many of the coming years are offered. */
  ahead?: number;
}

export function YearField({ value, onChange, ahead = 0 }: Props) {
  const latest = new Date().getFullYear() + ahead;
  const years = new Set([
    value,
    ...Array.from({ length: YEARS_BACK + ahead + 1 }, (_, back) => latest - back),
  ]);
  return (
    <SelectField
      label="Yıl"
      className="w-32"
      value={String(value)}
      onChange={(year) => onChange(Number(year))}
      options={[...years].sort((a, b) => b - a).map((year) => ({ value: String(year), label: String(year) }))}
    />
  );
}
