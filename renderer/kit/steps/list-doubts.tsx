import { classes } from '../classes.ts';
import { CheckField } from '../fields/controlled-fields.tsx';
import { Notice } from '../form/notice.tsx';
import { Ayrinti } from '../page/ayrinti.tsx';

/** Why a file can't be taken over until it is corrected or the user trusts what was read. */
export const DOUBTED = 'Sorulanları düzeltin ya da okunanı onaylayın.';

interface Choice {
  label: string;
  checked: boolean;
  onChange(checked: boolean): void;
}

interface Doubt {
  text: string;
  /** It was answered here, and stays in sight so that the answer can be taken back. */
  isSettled?: boolean;
  answer?: Choice;
  /** What the answer is made of, for who means only some of it. */
  parts?: readonly Choice[];
}

interface Props {
  doubts: readonly (string | Doubt)[];
  trusted: boolean;
  onTrust(trusted: boolean): void;
}

/** What a file says against its reading or leaves open, with the user's answer. */
export function ListDoubts({ doubts, trusted, onTrust }: Props) {
  if (!doubts.length) return null;
  const all = doubts.map((doubt): Doubt => (typeof doubt === 'string' ? { text: doubt } : doubt));
  const isOpen = all.some(({ isSettled }) => !isSettled);
  const isAgain = ({ text }: Doubt, index: number) => all.slice(0, index).some((one) => one.text === text);
  return (
    <div className="grid gap-2">
      <Notice tone={isOpen ? 'danger' : 'info'}>
        <ul className="grid list-disc gap-2 pl-5 marker:text-muted">
          {all.map((doubt, index) => (
            <li key={isAgain(doubt, index) ? index : doubt.text}>
              <p className={classes('whitespace-pre-line', doubt.isSettled && 'text-muted')}>{doubt.text}</p>
              {doubt.answer && <CheckField className="mt-1" {...doubt.answer} />}
              {doubt.parts && doubt.parts.length > 0 && (
                <Ayrinti baslik="Yalnız bazılarını alma" className="mt-1">
                  <div className="grid gap-1">
                    {doubt.parts.map((part) => (
                      <CheckField key={part.label} {...part} />
                    ))}
                  </div>
                </Ayrinti>
              )}
            </li>
          ))}
        </ul>
      </Notice>
      {isOpen && <CheckField label="Bunları denetledim; okunan doğru" checked={trusted} onChange={onTrust} />}
    </div>
  );
}
