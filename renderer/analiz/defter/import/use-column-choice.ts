/*
 * Sends the user's column choices to be applied to the open file, one request at a time. A choice
 * made during a request is remembered in a ref and sent when the answer is in, so the last one
 * wins.
 */
import { useRef, useState } from 'react';
import { notifyError } from '#kit/messages/toasts.ts';
import type { PickedBookFile } from '#shared/contracts/analiz/defter-ice-aktar.ts';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { call } from '../../../app/api/call.ts';

type Choice = Omit<OperationInput<'defter.sutunSec'>, 'token'>;

/** Has the open file read anew with what its user says of its columns; what he chooses meanwhile follows. */
export function useColumnChoice(file: PickedBookFile | null, onRead: (file: PickedBookFile) => void) {
  const last = useRef<Choice>(null);
  // A ref, because choose must see the current value at once, while state would stay as it was at
  // the last render.
  const isReading = useRef(false);
  const [isPending, setPending] = useState(false);
  const [chosen, setChosen] = useState<Choice['columns'] | null>(null);

  const choose = async (choice: Choice) => {
    last.current = choice;
    setChosen(choice.columns);
    if (isReading.current || !file) return;
    isReading.current = true;
    setPending(true);
    try {
      // Runs until the latest choice is the one that was sent. If B and C are chosen while A is
      // under way, C goes next with the token from A's answer, and B is skipped.
      for (let { token } = file, sent: Choice | null = null; last.current !== sent; ) {
        sent = last.current;
        const reread = await call('defter.sutunSec', { ...sent, token });
        token = reread.token;
        onRead(reread);
      }
    } catch (error) {
      setChosen(null);
      notifyError(error);
    } finally {
      isReading.current = false;
      setPending(false);
    }
  };
  return { choose, chosen, isPending, forget: () => setChosen(null) };
}
