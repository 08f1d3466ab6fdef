import { Dialog } from 'radix-ui';
import { useEffect, useState } from 'react';
import { Button } from '#kit/primitives/button.tsx';
import { deferred } from '#renderer/app/deferred.tsx';

const ParolaKurtarmaScreen = deferred(
  async () => (await import('./recovery-screen.tsx')).ParolaKurtarmaScreen,
);

const OVERLAY = 'parola-kurtarma';

interface Props {
  username: string;
  /** That user has a new password now, and signs in with it next. */
  onRecovered(username: string): void;
}

/** Under the sign-in form: opens the way back in for a user who has forgotten the password. */
export function ParolamiUnuttumBaglantisi({ username, onRecovered }: Props) {
  const [open, setOpen] = useState(false);
  useEffect(() => {
    if (!open) return;
    document.body.dataset.zvOverlay = OVERLAY;
    return () => {
      delete document.body.dataset.zvOverlay;
    };
  }, [open]);
  return (
    <Dialog.Root open={open} onOpenChange={setOpen}>
      <Dialog.Trigger asChild>
        <Button variant="link" data-kurtarma-baglanti className="justify-self-center">
          Parolamı unuttum
        </Button>
      </Dialog.Trigger>
      <Dialog.Portal>
        <Dialog.Content
          aria-describedby={undefined}
          className="fixed inset-0 z-[70] bg-page outline-none"
          // The link stands in the sign-in form, whose own submit must not hear of these forms.
          onSubmit={(event) => event.stopPropagation()}
        >
          <Dialog.Title className="sr-only">Parolamı unuttum</Dialog.Title>
          <ParolaKurtarmaScreen
            initialUsername={username}
            onRecovered={onRecovered}
            onClose={() => setOpen(false)}
          />
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
