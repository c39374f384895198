CREATE TABLE "staff_deed" (
	"shop" text NOT NULL,
	"id" text NOT NULL,
	"at" text NOT NULL,
	"doc" json,
	CONSTRAINT "staff_deed_shop_id_pk" PRIMARY KEY("shop","id")
);
--> statement-breakpoint
CREATE INDEX "staff_deed_shop_at_index" ON "staff_deed" USING btree ("shop","at");