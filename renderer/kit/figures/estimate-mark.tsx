/** Stands before an estimate. In the size of a table a plain "~" reads as a minus, so it is drawn taller and apart. */
export function EstimateMark() {
  return <span className="mr-0.5 inline-block scale-y-175 font-normal text-muted not-italic">~</span>;
}
