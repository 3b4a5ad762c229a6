// The last browser for iPads and iPhones of 2017 lacks these.
Promise.withResolvers ??= <T>() => {
  // The promise runs its callback at once, so both variables are set before they are returned. The
  // `!` tells TypeScript so.
  let resolve!: PromiseWithResolvers<T>["resolve"];
  let reject!: PromiseWithResolvers<T>["reject"];
  const promise = new Promise<T>((...ends) => {
    [resolve, reject] = ends;
  });
  return { promise, resolve, reject };
};

Map.groupBy ??= <Key, Item>(items: Iterable<Item>, keyOf: (item: Item, place: number) => Key) => {
  const groups = new Map<Key, Item[]>();
  let place = 0;
  for (const item of items) {
    const key = keyOf(item, place++);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
};

// Relies on `Map.groupBy`, which the statement above supplies where it is lacking.
Object.groupBy ??= (items, keyOf) => Object.fromEntries(Map.groupBy(items, keyOf)) as never;

AbortSignal.any ??= (signals) => {
  const any = new AbortController();
  // The first abort decides the reason, and later ones change nothing. It also removes the
  // listeners from the other signals, through `any.signal`.
  for (const signal of signals) {
    const abort = () => any.abort(signal.reason);
    if (signal.aborted) abort();
    else signal.addEventListener("abort", abort, { once: true, signal: any.signal });
  }
  return any.signal;
};

URL.canParse ??= (address, base) => {
  try {
    return Boolean(new URL(address, base));
  } catch {
    return false;
  }
};

Element.prototype.checkVisibility ??= function (this: Element) {
  // An element under `display: none` has no boxes, so the list is empty. One with `visibility:
  // hidden` keeps its boxes and counts as visible.
  return this.getClientRects().length > 0;
};
