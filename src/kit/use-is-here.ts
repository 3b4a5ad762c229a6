import { useEffect, useRef } from "react";

/** Whether the component is still shown. For what an answer does that may come after somebody has left. */
export function useIsHere() {
  const isHere = useRef(false);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);
  return isHere;
}
