/*
 * Renders a legend and a button for each view, and reports the clicked value to the parent. The
 * choice itself is held by the caller.
 */
import { Button } from '#kit/primitives/button.tsx';

interface Props<Value extends string> {
  legend: string;
  views: readonly { value: Value; label: string }[];
  /**
   * With null no button is marked as pressed.
   */
  view: Value | null;
  onView(view: Value): void;
}

/** A choice among the few ways in which the same figures can be shown. */
export function ViewButtons<Value extends string>({ legend, views, view, onView }: Props<Value>) {
  // A click on the pressed button is reported as well.
  return (
    <fieldset className="flex items-center gap-1">
      <legend className="float-left mr-2 text-muted">{legend}</legend>
      {views.map(({ value, label }) => (
        <Button
          key={value}
          size="sm"
          variant="outline"
          aria-pressed={value === view}
          onClick={() => onView(value)}
        >
          {label}
        </Button>
      ))}
    </fieldset>
  );
}
