CREATE TABLE "closing_report" (
	"day" text NOT NULL,
	"shop" text NOT NULL,
	"started_at" timestamp with time zone NOT NULL,
	"tries" integer DEFAULT 1 NOT NULL,
	"is_open" boolean DEFAULT false NOT NULL,
	CONSTRAINT "closing_report_shop_day_pk" PRIMARY KEY("shop","day")
);
--> statement-breakpoint
CREATE INDEX "closing_report_day_index" ON "closing_report" USING btree ("day");