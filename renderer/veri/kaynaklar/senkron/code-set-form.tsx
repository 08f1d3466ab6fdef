/*
 * Edits the account code prefixes behind each cross-check item. The stored codes become
 * comma-separated texts, which are split and validated on saving and sent as lists under the same
 * keys. Errors from local validation and from the server land in the same per-field state, and a
 * successful save passes the changed source to the caller.
 */
import { useState } from 'react';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { CrossCheckOverview } from '#shared/contracts/kaynak/capraz.ts';
import type { DataSource } from '#shared/contracts/kaynak/kaynak.ts';
import { fieldIssuesOf } from '#shared/errors/field-issues.ts';
import {
  CROSS_CHECK_ITEMS,
  CROSS_CHECK_KEYS,
  type CrossCheckKey,
  perKey,
} from '#shared/kaynak/capraz/items.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';

/**
 * Needs a leading digit: 102 and 102.01 pass, .102 and 102a do not.
 */
const CODE_PATTERN = /^\d[\d.]*$/;

/**
 * Blank pieces vanish, because flatMap drops the empty array: "102, ,102.01," gives 102 and
 * 102.01.
 */
const splitCodes = (text: string) => text.split(',').flatMap((code) => code.trim() || []);

/**
 * Returns the message for the first problem, or undefined when the list is fine. An empty list is
 * an error, so clearing a field does not mean going back to the defaults.
 */
function validate(codes: readonly string[]): string | undefined {
  if (!codes.length) return 'En az bir hesap kodu öneki yazın.';
  const wrong = codes.find((code) => !CODE_PATTERN.test(code));
  return wrong && `"${wrong}" geçersiz: yalnız rakam ve nokta kullanılabilir (ör. 102 veya 102.01).`;
}

interface Props {
  source: DataSource;
  overview: CrossCheckOverview;
  onSaved(source: DataSource): void;
  onCancel(): void;
}

/** Which accounts make up each item of the cross-check. */
export function CodeSetForm({ source: { id: sourceId, version }, overview, onSaved, onCancel }: Props) {
  // Read once on mount; a later overview does not overwrite what the user is typing.
  const [texts, setTexts] = useState(() => perKey((key) => overview.codes[key].join(', ')));
  const [errors, setErrors] = useState<Partial<Record<CrossCheckKey, string | undefined>>>({});
  const { mutate, isPending } = useApiMutation('kaynakCapraz.kodlar', {
    invalidate: ['kaynak.liste'],
    // The second argument is what was sent: null codes mean the reset button was used, which
    // decides the message.
    onSuccess({ source }, { codes }) {
      notifySuccess(
        codes
          ? 'Kod kümeleri kaydedildi; çapraz kontrol yeni kümelerle hesaplanır.'
          : 'Kod kümeleri varsayılana (Tekdüzen Hesap Planı) döndü.',
      );
      onSaved(source);
    },
    onError(error) {
      // Server issues are matched by a path such as codes.<key>. Fields without an issue become
      // undefined, so this also clears their earlier messages; the toast covers errors that belong
      // to no field.
      setErrors(perKey((key) => fieldIssuesOf(error).find(({ path }) => path === `codes.${key}`)?.message));
      notifyError(error);
    },
  });

  function save() {
    const codes = perKey((key) => splitCodes(texts[key]));
    const found = perKey((key) => validate(codes[key]));
    // Set before the check below, so a valid save also removes messages left from the previous
    // attempt.
    setErrors(found);
    // One invalid field holds back the whole save, since the sets are sent together.
    if (!Object.values(found).some(Boolean)) mutate({ sourceId, version, codes });
  }

  return (
    <div className="grid gap-3 rounded-md border bg-sunken p-3">
      <p className="text-muted text-sm">
        Her kalem için hesap kodu öneklerini virgülle ayırarak yazın. Önek alt hesapları da kapsar: 102
        yazılırsa 102.01 ve 102.01.001 hesapları da sayılır. Yalnız rakam ve nokta kullanılabilir.
      </p>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(13rem,1fr))] gap-3">
        {CROSS_CHECK_KEYS.map((key) => (
          <TextField
            key={key}
            label={CROSS_CHECK_ITEMS[key].label}
            maxLength={400}
            hint={`Varsayılan: ${overview.defaultCodes[key].join(', ')}`}
            error={errors[key] ?? null}
            value={texts[key]}
            onChange={(text) => setTexts({ ...texts, [key]: text })}
          />
        ))}
      </div>
      <div className="flex flex-wrap gap-2">
        <ActionButton permission="edit" module="analiz" disabled={isPending} onClick={save}>
          Kod kümelerini kaydet
        </ActionButton>
        <ActionButton
          permission="edit"
          module="analiz"
          variant="outline"
          disabled={isPending}
          disabledReason={
            overview.codesCustom ? null : 'Bu kaynak zaten varsayılan kod kümelerini kullanıyor.'
          }
          onClick={() => mutate({ sourceId, version, codes: null })}
        >
          Varsayılana dön
        </ActionButton>
        <Button variant="ghost" disabled={isPending} onClick={onCancel}>
          Vazgeç
        </Button>
      </div>
    </div>
  );
}
