/*
 * Offers the types that a picked file may have as a radio list and reports the user's choice to
 * the parent. It keeps no choice of its own: `tur` comes in as a prop, a click goes out through
 * `onTur`, and `onContinue` moves the upload on. The caller decides what is on offer through
 * `secenekler`; with an empty list a sentence stands in for the radio group.
 */
import { useEffect, useId, useRef } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { RadioGroup, RadioGroupItem } from '#kit/primitives/choice.tsx';
import { Label } from '#kit/primitives/input.tsx';
import { BELGE_TURU_TANIMLARI, type BelgeTuru } from '#shared/belge/turler.ts';
import type { BelgeSecimi } from '#shared/contracts/belge/veri-belge.ts';
import { type TurSecenegi, taniCumlesi } from './document-types.ts';

interface Props {
  secim: BelgeSecimi;
  secenekler: readonly TurSecenegi[];
  /**
   * Null means that no type is chosen yet: the radio group then gets an empty value and the button
   * asks for a type instead of continuing.
   */
  tur: BelgeTuru | null;
  onTur(tur: BelgeTuru): void;
  /**
   * Outranks a missing choice: while it is true, the button gives the running operation as its
   * reason, whatever `tur` holds.
   */
  busy: boolean;
  onContinue(): void;
}

/** Says what the picked file is taken for and lets the user confirm or change it. */
export function TypeChoice({ secim, secenekler, tur, onTur, busy, onContinue }: Props) {
  const id = useId();
  // Stays null when there are no options, as the radio group is not rendered then; hence the
  // optional calls in the effect.
  const choice = useRef<HTMLDivElement>(null);
  // The button that picked the file is gone.
  useEffect(
    () => choice.current?.querySelector<HTMLElement>('[aria-checked="true"], [role="radio"]')?.focus(),
    [],
  );
  return (
    <Card title="Belgenin türü" description={taniCumlesi(secim)}>
      {secim.oneri && !secenekler.some(({ onerilen }) => onerilen) && (
        <Notice tone="warning">
          “{BELGE_TURU_TANIMLARI[secim.oneri].ad}” türü burada açık değil. Dosya aşağıdakilerden biriyse onu
          seçin.
        </Notice>
      )}
      {secim.oneri === 'beyanname' && (
        <Notice>
          Kurumlar ya da geçici vergi beyannamesinin tabloları “{BELGE_TURU_TANIMLARI.mali_tablo.ad}” olarak
          okunur.
        </Notice>
      )}
      {secenekler.length ? (
        <RadioGroup
          ref={choice}
          aria-label="Belgenin türü"
          value={tur ?? ''}
          onValueChange={(value) => {
            // The radio group hands back a plain string. Looking it up among the options gives a
            // typed code without a cast and drops a value that is not on offer.
            const chosen = secenekler.find(({ kod }) => kod === value);
            if (chosen) onTur(chosen.kod);
          }}
        >
          {secenekler.map(({ kod, ad, onerilen }) => (
            <Label
              key={kod}
              htmlFor={`${id}-${kod}`}
              className="flex items-center gap-3 rounded-md border px-3 py-2.5 font-normal hover:bg-hover has-data-[state=checked]:border-accent has-data-[state=checked]:bg-accent-soft"
            >
              <RadioGroupItem id={`${id}-${kod}`} value={kod} />
              <span className="min-w-0 flex-1">{ad}</span>
              {onerilen && <StatusBadge tone="accent" label="Önerilen" hideSymbol />}
            </Label>
          ))}
        </RadioGroup>
      ) : (
        <p className="text-muted">Bu uzantıdaki dosyalar buradan yüklenemiyor. Başka bir dosya seçin.</p>
      )}
      <div className="flex justify-end">
        <ActionButton
          disabledReason={busy ? 'İşlem sürüyor…' : tur ? null : 'Önce belgenin türünü seçin.'}
          onClick={onContinue}
        >
          Devam et
        </ActionButton>
      </div>
    </Card>
  );
}
