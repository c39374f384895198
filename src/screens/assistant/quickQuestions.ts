export const quickQuestions = [
  ["Today's Sales", "What was today's sales revenue?"],
  ["Top Selling Items", "Which products are selling fastest this month?"],
  ["Pending Receivables", "Which customers owe the most?"],
  ["Business Health", "How is my business health score?"],
  ["Low Stock Alert", "Which products are low in stock?"],
  ["Sales Forecast", "What is the 30-day sales forecast?"],
] as const;

export const onlyPrepared =
  "Reminders and tasks are only prepared here. Nothing is sent until you send it, and no task list is kept.";
