import { BulletList } from '../fields/bullet-list.tsx';
import { CheckField } from '../fields/controlled-fields.tsx';
import { Notice } from '../form/notice.tsx';

/** Why a file can't be taken over until it is corrected or the user trusts what was read. */
export const DOUBTED = 'Sorulanları düzeltin ya da okunanı onaylayın.';

interface Props {
  doubts: readonly string[];
  trusted: boolean;
  onTrust(trusted: boolean): void;
}

/** What a file says against its reading or leaves open, with the user's answer. */
export function ListDoubts({ doubts, trusted, onTrust }: Props) {
  if (!doubts.length) return null;
  return (
    <div className="grid gap-2">
      <Notice tone="danger">
        <div className="whitespace-pre-line">
          <BulletList items={doubts} emptyText="" />
        </div>
      </Notice>
      <CheckField label="Bunları denetledim; okunan doğru" checked={trusted} onChange={onTrust} />
    </div>
  );
}
