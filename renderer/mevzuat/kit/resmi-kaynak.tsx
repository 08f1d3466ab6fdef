/*
 * Renders a button styled as a link that hands its address to the uyum.parametreKaynakAc operation
 * instead of navigating the app's own window.
 */
import { ExternalLinkIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { notifyError } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { useApiMutation } from '../../app/api/hooks.ts';

/** Opens a page of an official source in the user's browser. */
export function ResmiKaynak({ url, children }: { url: string; children: ReactNode }) {
  // While the call is pending the button is disabled, which keeps a second click from sending it
  // twice.
  const open = useApiMutation('uyum.parametreKaynakAc', { onError: notifyError });
  return (
    <Button
      variant="link"
      title={url}
      className="whitespace-normal text-left text-sm"
      disabled={open.isPending}
      onClick={() => open.mutate({ url })}
    >
      {children}
      <ExternalLinkIcon className="size-3.5" />
    </Button>
  );
}
