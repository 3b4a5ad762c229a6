// Whether somebody is pressing something right now. What a press changes at once is drawn before the next task begins, so
// this tells it from what comes by itself.
let isUnderWay = false;

globalThis.addEventListener?.(
  "click",
  () => {
    isUnderWay = true;
    setTimeout(() => {
      isUnderWay = false;
    });
  },
  true,
);

export const isPressed = (): boolean => isUnderWay;
