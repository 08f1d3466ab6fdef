import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { notifyError } from '../messages/toasts.ts';

/** A picked file that the main process holds under a token, until another takes its place or the wizard goes. */
export function usePickedFile<Session extends { status: 'ok'; token: string }>(
  open: () => Promise<Session | { status: 'iptal' }>,
  close: (token: string) => Promise<unknown>,
) {
  const [session, setSession] = useState<Session | null>(null);
  const [picking, setPicking] = useState(false);
  const held = useRef<string | null>(null);
  const hold = (token: string | null) => {
    // One that can't be closed expires by itself.
    if (held.current) close(held.current).catch(() => undefined);
    held.current = token;
  };
  const release = useEffectEvent(() => hold(null));
  useEffect(() => () => release(), []);

  /** A cancelled dialog keeps the earlier file. */
  async function pick(): Promise<Session | null> {
    setPicking(true);
    try {
      const picked = await open();
      if (picked.status !== 'ok') return null;
      hold(picked.token);
      setSession(picked);
      return picked;
    } catch (error) {
      notifyError(error);
      return null;
    } finally {
      setPicking(false);
    }
  }
  return { session, picking, pick };
}
