/** Stands before an estimate. In the size and colour of its amount a "~" reads as a minus. */
export function EstimateMark() {
  return (
    <span className="mr-1.5 inline-block font-bold text-[1.4em] text-info not-italic leading-[0]">~</span>
  );
}
