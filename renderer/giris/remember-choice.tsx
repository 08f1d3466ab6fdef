/*
 * Renders a controlled tick box and, while it is ticked, a choice of durations in days. The
 * component keeps no state: a tick or a chosen duration goes up through a callback and shows once
 * the parent passes it back as a prop. Unticking hides the durations but leaves the parent's
 * number of days untouched.
 */
import { Checkbox, RadioGroup, RadioGroupItem } from '#kit/primitives/choice.tsx';
import { Label } from '#kit/primitives/input.tsx';

interface Props {
  checked: boolean;
  onCheckedChange(checked: boolean): void;
  /**
   * Days, one radio button per number. The number also serves as React key and as part of the
   * element id, so duplicates would clash.
   */
  options: readonly number[];
  /** false where the computer forgets its user as soon as the program ends. */
  lasting: boolean;
  /**
   * While undefined, the group's value is the text "undefined", which matches no option, so
   * nothing is preselected.
   */
  days: number | undefined;
  onDaysChange(days: number): void;
}

/** Whether this computer may sign the user in by itself, and for how long. */
export function RememberChoice({ checked, onCheckedChange, options, lasting, days, onDaysChange }: Props) {
  // Radio values are text, so days cross over twice: 7 goes in as "7" and Number("7") hands 7 back
  // to onDaysChange.
  return (
    <div className="grid gap-2">
      <div className="flex items-center gap-2">
        <Checkbox
          id="giris-hatirla"
          checked={checked}
          onCheckedChange={(state) => onCheckedChange(state === true)}
        />
        <Label htmlFor="giris-hatirla">Beni hatırla</Label>
      </div>
      {checked && (
        <div className="grid gap-2 pl-6">
          <RadioGroup
            aria-label="Hatırlama süresi"
            className="flex flex-wrap gap-x-4 gap-y-2"
            value={String(days)}
            onValueChange={(value) => onDaysChange(Number(value))}
          >
            {options.map((option) => (
              <div key={option} className="flex items-center gap-2">
                <RadioGroupItem id={`giris-gun-${option}`} value={String(option)} />
                <Label htmlFor={`giris-gun-${option}`} className="font-normal">
                  {option} gün
                </Label>
              </div>
            ))}
          </RadioGroup>
          <p className="text-muted text-xs">
            Bu bilgisayar sizi seçtiğiniz süre boyunca parolasız tanır; kilit ekranı yine parola ister. Ortak
            kullanılan bilgisayarda seçmeyin.
            {!lasting && ' İşletim sisteminin anahtar deposu bulunamadığı için program kapanınca unutur.'}
          </p>
        </div>
      )}
    </div>
  );
}
