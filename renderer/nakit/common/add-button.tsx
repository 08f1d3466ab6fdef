/*
 * Draws the add button of the cash screens, switched off with the scope's reason when no record
 * can be created.
 */
import { PlusIcon } from 'lucide-react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { useNakitScope } from '#kit/session/nakit-scope.ts';

/** Adds a record to the chosen company. */
export function AddButton({
  label,
  onAdd,
  size,
}: {
  label: string;
  onAdd(companyId: string): void;
  size?: 'sm';
}) {
  const { companyId, createReason } = useNakitScope();
  // `onAdd` is called only with a company chosen. A given size also brings the outlined look.
  return (
    <ActionButton
      permission="create"
      module="nakit"
      size={size}
      variant={size && 'outline'}
      disabledReason={createReason}
      onClick={() => companyId && onAdd(companyId)}
    >
      <PlusIcon />
      {label}
    </ActionButton>
  );
}
