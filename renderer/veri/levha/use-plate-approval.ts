import { useState } from 'react';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

export type PlateTable = Pick<OperationOutput<'levhaOturum.tablo'>, 'oturum' | 'kalemler'>;
export type PlateRow = PlateTable['kalemler'][number];

const NO_KEYS: ReadonlySet<string> = new Set();
const NO_TICKS: ReadonlyMap<string, boolean> = new Map();

/** Which plates of a table the user approves. Rows that arrive later are ticked like the first ones. */
export function usePlateApproval(table: PlateTable | undefined) {
  const [ticks, setTicks] = useState(NO_TICKS);
  const [izinli, setIzinli] = useState(NO_KEYS);
  /** The rows as they were approved: the written ones leave the table, and their outcome is still to be read. */
  const [sent, setSent] = useState<readonly PlateRow[] | null>(null);
  const approve = useApiMutation('zirveKls.levhaOnayla', {
    onSuccess({ yazilan }) {
      if (yazilan) notifySuccess(`${yazilan} şirketin NACE kodu vergi levhasından onaylanıp yazıldı.`);
    },
    onError(error) {
      setSent(null);
      notifyError(error);
    },
  });

  const rows = sent ?? table?.kalemler ?? [];
  const secili = new Set(
    rows
      .filter(
        ({ key, onaylanabilir, oncelikCelismesi }) => onaylanabilir && (ticks.get(key) ?? !oncelikCelismesi),
      )
      .map(({ key }) => key),
  );
  const tick = (key: string, ticked: boolean) => setTicks(new Map(ticks).set(key, ticked));
  const thaw = () => {
    setSent(null);
    approve.reset();
  };
  return {
    rows,
    secili,
    izinli,
    onay: approve.data ?? null,
    busy: approve.isPending,
    frozen: sent !== null,
    tick,
    allow(key: string, allowed: boolean) {
      setIzinli(new Set(allowed ? [...izinli, key] : [...izinli].filter((other) => other !== key)));
      if (allowed) tick(key, true);
    },
    toplamOnayla() {
      if (!table || !secili.size) return;
      setSent(rows);
      const kalemler = [...secili].map((key) => ({ key, oncelikliKaynagiDegistir: izinli.has(key) }));
      approve.mutate({ oturum: table.oturum, kalemler });
    },
    /** Goes on with the plates that are left, ticked as they were. */
    thaw,
    /** For another table, whose keys name other plates. */
    startOver() {
      setTicks(NO_TICKS);
      setIzinli(NO_KEYS);
      thaw();
    },
  };
}

export type PlateApproval = ReturnType<typeof usePlateApproval>;
