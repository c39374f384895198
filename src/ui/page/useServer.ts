import { useCallback, useEffect, useRef, useState } from "react";
import { callServer, type Refusal } from "../../utils/callServer.ts";

interface Known<Answer> {
  question: string;
  answer?: Answer | undefined;
  refusal?: Refusal;
}

/**
 * What the server answers to a question, for a screen that shows it. An answer that comes after another question was
 * asked, or after the screen has gone, is dropped; a refresh that fails leaves the last answer in sight beside the
 * refusal, whose `message` is for the person. Without a path nothing is asked. `ask` may carry other credentials.
 */
export function useServer<Answer extends object>(path: string | undefined, businessId?: string, ask = callServer) {
  const question = `${businessId} ${path}`;
  const [known, setKnown] = useState<Known<Answer>>();
  const [isAsking, setAsking] = useState(true);
  const lastTurn = useRef(0);

  const refresh = useCallback(async () => {
    if (!path) return;
    const turn = ++lastTurn.current;
    setAsking(true);
    const answer = await ask<Answer>(path, { businessId });
    if (turn !== lastTurn.current) return;
    setAsking(false);
    setKnown((before) => {
      if (answer.success) return { question, answer };
      return { question, answer: before?.question === question ? before.answer : undefined, refusal: answer };
    });
  }, [path, businessId, question, ask]);

  useEffect(() => {
    void refresh();
    return () => void lastTurn.current++;
  }, [refresh]);

  const own = known?.question === question ? known : undefined;
  return { answer: own?.answer, refusal: own?.refusal, isLoading: !!path && (isAsking || !own), refresh };
}
