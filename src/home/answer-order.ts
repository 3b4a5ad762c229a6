// Several answers are under way at once, and each tells how things stood when it was asked for. One that was asked for
// before what is shown by now tells nothing new.

export function answerOrder<Part extends string>() {
  let asked = 0;
  const shown = new Map<Part, number>();
  const isNews = (part: Part, turn: number) => turn > (shown.get(part) ?? 0);
  return {
    /** Numbers what is asked for now. */
    ask: (): number => ++asked,
    isNews,

    /** Whether the answer is to be shown. What comes without having been asked for is how things stand now. */
    takes(part: Part, turn = ++asked): boolean {
      if (!isNews(part, turn)) return false;
      shown.set(part, turn);
      return true;
    },
  };
}
