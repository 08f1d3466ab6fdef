/*
 * Provides the calendar file export as two pieces, a control and a notice, which the page can
 * place apart from each other. Both share the state of one hook: the control sends the page's
 * current choices with the reminder, and a successful answer becomes the notice. A failed call
 * goes to a toast and leaves an earlier notice standing.
 */
import { CalendarPlusIcon } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { Notice } from '#kit/form/notice.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { OperationInput, OperationOutput } from '#shared/contracts/registry.ts';
import { ICS_HATIRLATMA_GUN_SECENEKLERI, ICS_VARSAYILAN_HATIRLATMA_GUN } from '#shared/takvim/vergi/ics.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

const REMINDERS = ICS_HATIRLATMA_GUN_SECENEKLERI.map((days) => ({
  value: String(days),
  label: `${days} gün önce`,
}));

function Outcome({ status, mesaj, atlananlar, atlananSayisi }: OperationOutput<'uyum.icsAktar'>) {
  // The answer may name fewer skipped records than it counts: 12 skipped with 10 named leaves "2
  // more". This uses the full list, before repeated lines are merged below.
  const unlisted = atlananSayisi - atlananlar.length;
  // Records with the same title and reason make one line.
  const lines = [...new Set(atlananlar.map(({ baslik, neden }) => `${baslik}: ${neden}`))];
  return (
    <div data-testid="ics-sonuc" data-durum={status}>
      <Notice tone={status === 'ok' && !atlananSayisi ? 'info' : 'warning'}>
        <p>{mesaj}</p>
        <ul className="list-disc pl-5">
          {lines.map(eachText((line, key) => <li key={key}>{line}</li>))}
          {unlisted > 0 && <li>… ve {formatInteger(unlisted)} kayıt daha.</li>}
        </ul>
      </Notice>
    </div>
  );
}

/** The control that writes a page's due dates to a calendar file, and the notice of how that went. */
export function useIcsAktar(choices: Omit<OperationInput<'uyum.icsAktar'>, 'hatirlatmaGun'>): {
  dugme: ReactNode;
  sonuc: ReactNode;
} {
  const id = useId();
  // Kept as text because the select works with strings. The empty string stands for "no reminder"
  // and is sent as null, while "3" is sent as 3.
  const [reminder, setReminder] = useState(String(ICS_VARSAYILAN_HATIRLATMA_GUN));
  const [result, setResult] = useState<OperationOutput<'uyum.icsAktar'> | null>(null);
  const write = useApiMutation('uyum.icsAktar', { onSuccess: setResult, onError: notifyError });
  const dugme = (
    <div className="flex items-center gap-2">
      <label htmlFor={id} className="text-muted text-sm">
        Hatırlatma
      </label>
      <div className="w-32" data-testid="ics-hatirlatma">
        <OptionSelect
          id={id}
          label="Hatırlatma"
          value={reminder}
          onChange={setReminder}
          options={REMINDERS}
          emptyLabel="Yok"
        />
      </div>
      <ActionButton
        variant="outline"
        permission="export"
        module="uyum"
        data-testid="ics-aktar-dugme"
        disabled={write.isPending}
        onClick={() => write.mutate({ ...choices, hatirlatmaGun: reminder ? Number(reminder) : null })}
      >
        <CalendarPlusIcon />
        {write.isPending ? 'Dosya yazılıyor…' : 'Takvime aktar (.ics)'}
      </ActionButton>
    </div>
  );
  // Null until the first export succeeds, so the page can render it unconditionally.
  return { dugme, sonuc: result && <Outcome {...result} /> };
}
