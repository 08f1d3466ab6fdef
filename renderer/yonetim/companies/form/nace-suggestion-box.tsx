/*
 * Shows a suggested code with its origin and warnings, and sends it to `sektor.naceOnayla` when
 * the user agrees. The edition and the consent to replace are local state, while code, source,
 * detail and file pass through from the suggestion unchanged. The company that the write returns
 * goes to the caller, which is also the one to take the box away. A failed write leaves the
 * choices as they were for another try.
 */
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField, SelectField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { NACE_EDITION_LABELS, NACE_EDITIONS, type NaceEdition } from '#shared/sirket/companies/nace.ts';
import type { NaceSuggestion } from '#shared/sirket/companies/nace-suggestion.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { optionsOf } from '../options.ts';

interface Props {
  companyId: string;
  companyVersion: number;
  suggestion: NaceSuggestion;
  onConfirmed(company: Company): void;
  onCancel(): void;
}

/** Shows a code that a document or program gave, and writes it onto the company card when the user agrees. */
export function NaceOnerisi({ companyId, companyVersion, suggestion, onConfirmed, onCancel }: Props) {
  const { code, name, divisionName, source, sourceLabel, detail, warnings, priorityConflict } = suggestion;
  // The suggestion only seeds this state at mounting. An empty string means that no edition is
  // stated, and `save` sends it as null; a picked value is looked up in `NACE_EDITIONS`, so
  // anything unknown also ends up empty.
  const [edition, setEdition] = useState<NaceEdition | ''>(suggestion.classification ?? '');
  // Starts as false, so a suggestion with a `priorityConflict` cannot be written until the user
  // ticks the box. Without a conflict the checkbox is not drawn and does not hold up the write.
  const [replaces, setReplaces] = useState(false);
  // Both buttons are disabled while this is pending, which keeps a second click from sending the
  // same version twice.
  const confirm = useApiMutation('sektor.naceOnayla');

  // `mutateAsync` throws on failure, so the notice and `onConfirmed` are reached only after a
  // successful write. The error ends here as a toast, and the click handler gets no rejection.
  const save = async () => {
    try {
      const company = await confirm.mutateAsync({
        companyId,
        version: companyVersion,
        naceCode: code,
        source,
        detail,
        classification: edition || null,
        fileId: suggestion.fileId,
        oncelikliKaynagiDegistir: replaces,
      });
      notifySuccess(`NACE kodu ${code} şirket kartına yazıldı (kaynak: ${sourceLabel}).`);
      onConfirmed(company);
    } catch (error) {
      notifyError(error);
    }
  };

  return (
    <Card
      title={`Önerilen NACE kodu: ${code}`}
      description={[name ?? divisionName, `${sourceLabel} (${detail})`, suggestion.confidenceLabel]
        .filter(Boolean)
        .join(' · ')}
    >
      {warnings.map(
        eachText((warning, key) => (
          <Notice key={key} tone="warning">
            {warning}
          </Notice>
        )),
      )}
      <SelectField
        label="Kodun sınıflama sürümü"
        value={edition}
        onChange={(value) => setEdition(NACE_EDITIONS.find((known) => known === value) ?? '')}
        options={optionsOf(NACE_EDITIONS, NACE_EDITION_LABELS)}
        emptyLabel="Belgede yazmıyor"
      />
      {priorityConflict && (
        <>
          <Notice tone="warning">{priorityConflict}</Notice>
          <CheckField label="Karttaki onaylı kodu değiştir" checked={replaces} onChange={setReplaces} />
        </>
      )}
      <div className="flex justify-end gap-2">
        <Button variant="outline" disabled={confirm.isPending} onClick={onCancel}>
          Vazgeç
        </Button>
        <Button disabled={confirm.isPending || (priorityConflict !== null && !replaces)} onClick={save}>
          {confirm.isPending ? 'Yazılıyor…' : 'Şirket kartına yaz'}
        </Button>
      </div>
    </Card>
  );
}
