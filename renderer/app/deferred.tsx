import { type FunctionComponent, useEffect, useState } from 'react';

interface Code<Props> {
  Loaded?: FunctionComponent<Props>;
  fetch(): Promise<void>;
}

const allCode: Pick<Code<never>, 'fetch'>[] = [];

/** Suspense would keep the component back for 300 ms, many times what its file takes to load. */
function WhenLoaded<Props extends object>({ code, props }: { code: Code<Props>; props: Props }) {
  const [Loaded, setLoaded] = useState(() => code.Loaded);
  useEffect(() => void code.fetch().then(() => setLoaded(() => code.Loaded)), [code]);
  return Loaded && <Loaded {...props} />;
}

/** A component that the first screen doesn't need: its code stays out of the window's first script. */
export function deferred<Props extends object>(
  load: () => Promise<FunctionComponent<Props>>,
): FunctionComponent<Props> {
  const code: Code<Props> = {
    async fetch() {
      code.Loaded ??= await load();
    },
  };
  allCode.push(code);
  return (props) => <WhenLoaded code={code} props={props} />;
}

/** Brings the code of them all, so that none is waited for when its turn comes. */
export const loadDeferred = () => Promise.all(allCode.map((code) => code.fetch()));
