import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { notifySuccess } from '../messages/toasts.ts';
import { handleActionError } from './action-error.ts';
import { ReasonDialog } from './reason-dialog.tsx';

interface Options<Item> {
  title(item: Item): string;
  description?(item: Item): ReactNode;
  confirmLabel?: string | ((item: Item) => string);
  destructive?: boolean;
  success: string | ((item: Item) => string);
  run(item: Item, reason: string): Promise<unknown>;
}

/** An action on a row that needs a reason: `ask` opens its dialog, which the screen draws. */
export function useReasonAction<Item>({
  title,
  description,
  confirmLabel,
  destructive,
  success,
  run,
}: Options<Item>): { ask(item: Item): void; dialog: ReactNode } {
  const cache = useQueryClient();
  // The item stays while the dialog fades out, so that its title doesn't vanish first.
  const [asked, setAsked] = useState<{ item: Item; open: boolean } | null>(null);
  const close = () => setAsked((last) => last && { ...last, open: false });

  const confirm = async (item: Item, reason: string) => {
    try {
      await run(item, reason);
    } catch (error) {
      if (handleActionError(error, () => cache.invalidateQueries())) close();
      return;
    }
    notifySuccess(typeof success === 'string' ? success : success(item));
    close();
  };

  const dialog = asked && (
    <ReasonDialog
      open={asked.open}
      onOpenChange={close}
      title={title(asked.item)}
      description={description?.(asked.item)}
      confirmLabel={typeof confirmLabel === 'function' ? confirmLabel(asked.item) : confirmLabel}
      destructive={destructive}
      onConfirm={(reason) => confirm(asked.item, reason)}
    />
  );
  return { ask: (item) => setAsked({ item, open: true }), dialog };
}
