import type { RowAction } from './row-actions-menu.tsx';

export const idOf = <Row extends { id: string }>({ id }: Row): string => id;

/** A record as the operations on it name it. */
export const namedRecord = ({
  companyId,
  id,
  version,
}: {
  companyId: string;
  id: string;
  version: number;
}) => ({ companyId, id, version });

/** An action that a reason switches off. */
export const rowAction = <Row>(
  label: string,
  onSelect: (row: Row) => void,
  reason?: string | null,
  look?: Partial<RowAction<Row>>,
): RowAction<Row> => ({
  label,
  onSelect,
  disabled: Boolean(reason),
  disabledReason: reason,
  ...look,
});

export const DESTRUCTIVE = { destructive: true, separatorBefore: true } as const;
