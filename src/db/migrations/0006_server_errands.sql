CREATE TABLE "server_errand" (
	"id" text PRIMARY KEY NOT NULL,
	"request" json NOT NULL,
	"answer" json,
	"asked_at" timestamp with time zone DEFAULT clock_timestamp() NOT NULL
);
