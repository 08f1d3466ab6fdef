/*
 * Provides the button and the drawer form that add a mapping from a document or one of its
 * articles to a target in the program. Pressing the button opens the form with the kinds held in
 * state; belgeSecimiOf shapes the input before it is sent. After saving, the parsed result
 * supplies both the message and the kinds for the next opening.
 */
import { PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { labelOptions } from '#kit/form/label-options.ts';
import { useContractForm } from '#kit/form/use-contract-form.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { eslemeSchema, mevzuatEslemeEkle } from '#shared/contracts/mevzuat/esleme.ts';
import { ESLEME_HEDEF_TUR_ADLARI } from '#shared/mevzuat/esleme/adlar.ts';
import { belgeAlanlari, belgeSecimiOf, ILK_SECIM } from '../kit/belge-secimi.ts';

/** Ties an article to what rests on it. The kinds chosen last stand there for the next one. */
export function EslemeEkleFormu() {
  const form = useContractForm();
  // Lives in the component, so the remembered kinds start over once it is unmounted.
  const [kinds, setKinds] = useState({ ...ILK_SECIM, hedefTur: 'parametre' });

  const add = () =>
    form.open({
      contract: mevzuatEslemeEkle,
      title: 'Eşleme ekle',
      description: 'Bu madde değişince neyi doğrulamanız gerektiğini programa öğretin.',
      saved(result) {
        // The result is parsed to get typed fields. A mapping without an article label leaves that
        // part out, together with its space.
        const { belgeEtiketi, maddeEtiketi, hedefAd } = eslemeSchema.parse(result);
        return `Eşleme eklendi: ${belgeEtiketi}${maddeEtiketi ? ` ${maddeEtiketi}` : ''} → ${hedefAd}.`;
      },
      fields: [
        ...belgeAlanlari(kinds),
        {
          key: 'hedefTur',
          label: 'Etkilediği öğenin türü',
          kind: 'select',
          required: true,
          initial: kinds.hedefTur,
          options: labelOptions(ESLEME_HEDEF_TUR_ADLARI),
        },
        {
          key: 'hedefKod',
          label: 'Kodu ya da yolu',
          kind: 'text',
          required: true,
          placeholder: 'AKV_*',
          hint: 'Parametre kodu ya da öneki (AKV_*), tebliğ kalemi (u2), ekran yolu.',
          absent: 'Hedefin kodunu yazın.',
        },
        {
          key: 'gerekce',
          label: 'Gerekçe',
          kind: 'textarea',
          required: true,
          wide: true,
          absent: 'Bu maddenin neden ilgili olduğunu yazın.',
        },
      ],
      shape: belgeSecimiOf,
      onSaved(result) {
        const { belgeTur, maddeAnahtari, hedefTur } = eslemeSchema.parse(result);
        // The kind of the article is what stands before the first colon of its key: “abc:12” gives
        // “abc”. A mapping to a whole document has no key and gives an empty string. Number, code
        // and reason are left out on purpose of the state, so they aren't carried over.
        setKinds({ belgeTur, maddeTuru: maddeAnahtari?.split(':', 1)[0] ?? '', hedefTur });
      },
    });

  return (
    <>
      <ActionButton size="sm" permission="edit" module="uyum" onClick={add}>
        <PlusIcon />
        Eşleme ekle
      </ActionButton>
      {form.drawer}
    </>
  );
}
