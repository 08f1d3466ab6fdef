import { useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { notifySuccess } from '../messages/toasts.ts';
import { handleActionError } from './action-error.ts';
import { ReasonDialog } from './reason-dialog.tsx';

interface Options<Item, Result> {
  title(item: Item): string;
  description?(item: Item): ReactNode;
  /** Stand above the reason. */
  fields?(item: Item): ReactNode;
  confirmLabel?: string | ((item: Item) => string);
  destructive?: boolean | ((item: Item) => boolean);
  /** null leaves the telling to the caller. */
  success: string | ((item: Item, result: Result) => string | null);
  run(item: Item, reason: string): Promise<Result>;
}

/** An action on a row that needs a reason: `ask` opens its dialog, which the screen draws. */
export function useReasonAction<Item, Result = unknown>({
  title,
  description,
  fields,
  confirmLabel,
  destructive,
  success,
  run,
}: Options<Item, Result>): { ask(item: Item): void; dialog: ReactNode } {
  const cache = useQueryClient();
  // The item stays while the dialog fades out, so that its title doesn't vanish first.
  const [asked, setAsked] = useState<{ item: Item; open: boolean } | null>(null);
  const close = () => setAsked((last) => last && { ...last, open: false });

  const confirm = async (item: Item, reason: string) => {
    try {
      const result = await run(item, reason);
      const message = typeof success === 'string' ? success : success(item, result);
      if (message) notifySuccess(message);
      close();
    } catch (error) {
      if (handleActionError(error, () => cache.invalidateQueries())) close();
    }
  };

  const dialog = asked && (
    <ReasonDialog
      open={asked.open}
      onOpenChange={close}
      title={title(asked.item)}
      description={description?.(asked.item)}
      confirmLabel={typeof confirmLabel === 'function' ? confirmLabel(asked.item) : confirmLabel}
      destructive={typeof destructive === 'function' ? destructive(asked.item) : destructive}
      onConfirm={(reason) => confirm(asked.item, reason)}
    >
      {fields?.(asked.item)}
    </ReasonDialog>
  );
  return { ask: (item) => setAsked({ item, open: true }), dialog };
}
