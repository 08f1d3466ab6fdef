import { Stepper } from '#kit/steps/stepper.tsx';

interface Props {
  steps: readonly string[];
  current: number;
  /** Any step may be chosen; the screen checks its fields when it calculates. */
  onSelect(index: number): void;
}

export const StepBar = (props: Props) => <Stepper label="Sihirbaz adımları" {...props} />;
