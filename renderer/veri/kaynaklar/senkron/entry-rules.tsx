/*
 * Holds the choice of how opening and closing vouchers are counted and returns it in two forms:
 * the rules to send with a sync and the fields that change them. The caller must draw the fields
 * and send the rules from the same hook call, since each call has its own state.
 */
import { useState } from 'react';
import { ChoiceField } from '#kit/fields/choice-field.tsx';

/** Which opening and closing vouchers count when a source is read, and the fields that choose it. */
export function useEntryRules() {
  // By default opening vouchers count as carried forward and closing vouchers are left out.
  const [openingRule, setOpeningRule] = useState<'devir' | 'haric'>('devir');
  const [closingRule, setClosingRule] = useState<'haric' | 'dahil'>('haric');
  return {
    rules: { openingRule, closingRule },
    fields: (
      <>
        <ChoiceField
          label="Açılış fişleri"
          values={['devir', 'haric']}
          labels={{ devir: 'Devir olarak dahil', haric: 'Hariç' }}
          value={openingRule}
          onChange={setOpeningRule}
        />
        <ChoiceField
          label="Kapanış fişleri"
          values={['haric', 'dahil']}
          labels={{ haric: 'Hariç', dahil: 'Dahil' }}
          value={closingRule}
          onChange={setClosingRule}
        />
      </>
    ),
  };
}
