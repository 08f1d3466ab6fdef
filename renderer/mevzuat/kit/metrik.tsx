/**
 * Shows one figure in a small tile under its label; testId goes on the value, so a test reads the
 * figure alone.
 */
interface Props {
  label: string;
  value: string | number;
  testId?: string;
}

/** A count with its name above it. */
export const Metrik = ({ label, value, testId }: Props) => (
  <div className="grid min-w-24 gap-0.5 rounded-md bg-sunken px-3 py-2">
    <span className="text-muted text-xs">{label}</span>
    <span data-testid={testId} className="font-semibold text-lg tabular-nums leading-tight">
      {value}
    </span>
  </div>
);
