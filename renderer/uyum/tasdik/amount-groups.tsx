/*
 * Draws the amount items of the chosen tax as cards of text boxes. The parent owns the texts and
 * receives each change by item id; a box itself only remembers whether it is being edited. Amounts
 * stay as typed text and are parsed here just to flag errors and tidy the format.
 */
import { useState } from 'react';
import { classes } from '#kit/classes.ts';
import { Card } from '#kit/fields/card.tsx';
import { Input } from '#kit/primitives/input.tsx';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import { tutarMetniniCoz } from '#shared/uyum/teblig49/amount-text.ts';
import { kalemGruplari } from '#shared/uyum/teblig49/items.ts';
import type { CheckState } from './check-state.ts';

interface BoxProps {
  etiket: string;
  deger: string;
  pdftenDolu: boolean;
  onChange(text: string): void;
}

function TutarKutusu({ etiket, deger, pdftenDolu, onChange }: BoxProps) {
  const [typing, setTyping] = useState(false);
  const minor = tutarMetniniCoz(deger);
  // A half-typed amount may be unreadable, so the error waits until the box loses focus.
  const hatali = !typing && minor === 'okunamadi';
  // Leaving the box rewrites a readable amount in the standard form. Unreadable text stays for the
  // user to correct, and text already in that form causes no further change.
  const leave = () => {
    setTyping(false);
    if (typeof minor === 'number' && minorToMoneyText(minor) !== deger) onChange(minorToMoneyText(minor));
  };
  return (
    <div className="w-44 shrink-0">
      <Input
        aria-label={`${etiket} tutarı`}
        aria-invalid={hatali}
        inputMode="decimal"
        placeholder="0,00"
        className={classes('h-8 text-right tabular-nums', pdftenDolu && 'border-warning')}
        value={deger}
        onFocus={() => setTyping(true)}
        onBlur={leave}
        onChange={(event) => onChange(event.target.value)}
      />
      {hatali && <p className="text-danger text-xs">Tutar okunamadı</p>}
    </div>
  );
}

export function AmountGroups({
  state: { vergiTuru, texts, fromPdf, hideEmpty },
  onChange,
}: {
  state: CheckState;
  onChange(id: string, text: string): void;
}) {
  return kalemGruplari(vergiTuru === 'GV').map(({ anahtar, baslik, aciklama, kalemler }) => {
    // A row that is being emptied stays, or it would vanish under the cursor.
    const shown = kalemler.filter(({ id }) => !hideEmpty || id in texts);
    // With 10 items of which 3 have a text, hiding leaves 7, which the card's title reports.
    // Without hiding this is 0 and the title stays plain.
    const hidden = kalemler.length - shown.length;
    return (
      <Card
        key={anahtar}
        title={hidden ? `${baslik} · ${hidden} boş satır gizli` : baslik}
        description={aciklama}
      >
        {!shown.length && <p className="text-muted text-sm">Bu grupta tutar girilmedi.</p>}
        <ul className="divide-y text-sm empty:hidden">
          {shown.map(({ id, ad, mevzuat }) => (
            <li key={id} className="flex items-center justify-between gap-4 py-1.5">
              <span>
                {ad} <span className="text-muted text-xs">({mevzuat})</span>
              </span>
              <TutarKutusu
                etiket={ad}
                deger={texts[id] ?? ''}
                pdftenDolu={fromPdf.includes(id)}
                onChange={(text) => onChange(id, text)}
              />
            </li>
          ))}
        </ul>
      </Card>
    );
  });
}
