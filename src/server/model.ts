/** Google's model, as menu cards and questions are put to it. Its key stays in the server. */
import { settings } from "./settings.ts";

type Part = { text: string } | { inlineData: { mimeType: string; data: string } };

interface ModelRequest {
  parts: readonly Part[];
  /** Who it is and how it answers; what people typed or stored never stands here. */
  instruction?: string;
  temperature: number;
  answersInJson?: boolean;
  longestMs: number;
}

interface ModelAnswer {
  candidates?: { content?: { parts?: { text?: string }[] } }[];
  error?: { message?: string };
}

const noAnswer = "The AI model did not answer. Please try again.";

export async function askModel(apiKey: string, request: ModelRequest): Promise<string> {
  const { parts, instruction, temperature, answersInJson, longestMs } = request;
  const response = await fetch(`${settings.geminiApiUrl}/v1beta/models/gemini-2.5-flash:generateContent`, {
    method: "POST",
    headers: { "Content-Type": "application/json", "x-goog-api-key": apiKey },
    body: JSON.stringify({
      contents: [{ role: "user", parts }],
      ...(instruction && { systemInstruction: { parts: [{ text: instruction }] } }),
      generationConfig: { temperature, ...(answersInJson && { responseMimeType: "application/json" }) },
    }),
    signal: AbortSignal.timeout(longestMs),
  }).catch((cause: unknown) => {
    throw new Error(noAnswer, { cause });
  });
  const answer = (await response.json().catch(() => ({}))) as ModelAnswer;
  if (!response.ok) throw new Error(answer.error?.message || noAnswer);
  return answer.candidates?.[0]?.content?.parts?.map(({ text = "" }) => text).join("") ?? "";
}
