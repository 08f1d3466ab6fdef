/*
 * Takes a question about a report and shows the rows that answer it, with a generated answer on
 * request. What is typed and what was asked are separate: submitting copies the trimmed question
 * and the check mark into asked, and only asked reaches Yanit and its query. Typing or ticking
 * afterwards therefore leaves the shown answer as it is until the next submit.
 */
import { useState } from 'react';
import { CheckField, TextField } from '#kit/fields/controlled-fields.tsx';
import { useKeptEntries } from '#kit/form/kept-entries.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { useApiQuery } from '../../app/api/hooks.ts';

type Soru = OperationInput<'mevzuat.raporSorusu'>;

interface Props extends Pick<Soru, 'kaynak' | 'kimlik'> {
  /** Generated answers are offered. */
  yzAcik: boolean;
}

const LONGEST_QUESTION = 500;

/** A question about one report, answered with its rows and nothing else. */
export function RaporSorusu({ kaynak, kimlik, yzAcik }: Props) {
  // The key holds the source and the report's id, so each report keeps its own typed question.
  const [soru, setSoru] = useKeptEntries(`mevzuat.soru ${kaynak} ${kimlik}`, '', { shared: true });
  const [yzKullan, setYzKullan] = useState(false);
  // It keeps kaynak and kimlik as well: when the props move to another report, they no longer
  // match and the old answer is hidden.
  const [asked, setAsked] = useState<Soru | null>(null);
  return (
    <div className="grid gap-3">
      <form
        className="flex flex-wrap items-end gap-2"
        onSubmit={(event) => {
          event.preventDefault();
          // The button is disabled for a blank question, but the handler tests it too, so blank
          // text never becomes a query.
          if (soru.trim()) setAsked({ kaynak, kimlik, soru: soru.trim(), yzKullan });
        }}
      >
        <TextField
          className="min-w-64 flex-1"
          label="Sorunuz"
          placeholder="Örneğin: istisna tutarı ne oldu?"
          maxLength={LONGEST_QUESTION}
          value={soru}
          onChange={setSoru}
        />
        <ActionButton type="submit" variant="outline" permission="read" module="uyum" disabled={!soru.trim()}>
          Raporda ara
        </ActionButton>
      </form>
      {yzAcik && (
        <CheckField label="Yapay zekâdan kısa yanıt da iste" checked={yzKullan} onChange={setYzKullan} />
      )}
      {asked && asked.kimlik === kimlik && asked.kaynak === kaynak && <Yanit soru={asked} />}
    </div>
  );
}

function Yanit({ soru }: { soru: Soru }) {
  // Asks as soon as Yanit is mounted, and again with the new input when another question is
  // submitted.
  const query = useApiQuery('mevzuat.raporSorusu', soru);
  const { data, error } = query;
  if (error) return <QueryErrorNotice error={error} what="Yanıt" onRetry={() => void query.refetch()} />;
  if (!data) return <Skeleton className="h-24" />;
  // With no rows the list is left out but ileti still shows. The yz part follows soru.yzKullan,
  // the choice made when asking.
  const { satirlar, ileti, yz, hukukiNot } = data;
  return (
    <div className="grid gap-3 text-sm" aria-live="polite">
      <p>{ileti}</p>
      {satirlar.length > 0 && (
        <ol className="grid gap-2">
          {satirlar.map(({ no, atif, metin, eslesen }) => (
            <li key={no} className="grid gap-0.5 border-l-2 pl-3">
              <span className="font-medium">
                [{no}] {atif}
              </span>
              <span className="wrap-anywhere">{metin}</span>
              <span className="text-muted text-xs">Eşleşen: {eslesen.join(', ')}</span>
            </li>
          ))}
        </ol>
      )}
      {soru.yzKullan && (
        <p className="rounded-md bg-hover p-3">
          {yz.yanit && <span className="block font-medium">{yz.yanit}</span>}
          <span className="text-muted">{yz.ileti}</span>
        </p>
      )}
      <p className="text-muted text-xs">{hukukiNot}</p>
    </div>
  );
}
