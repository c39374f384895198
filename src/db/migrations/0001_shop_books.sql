CREATE TABLE "duty_lease" (
	"name" text PRIMARY KEY NOT NULL,
	"owner" text NOT NULL,
	"until" timestamp with time zone NOT NULL
);
--> statement-breakpoint
CREATE TABLE "restaurant_books" (
	"shop" text PRIMARY KEY NOT NULL,
	"store_id" text NOT NULL,
	"revision" bigint NOT NULL,
	"updated_at" text NOT NULL,
	"updated_by" text NOT NULL,
	"head" json NOT NULL
);
--> statement-breakpoint
CREATE TABLE "restaurant_record" (
	"shop" text NOT NULL,
	"list" text NOT NULL,
	"id" text NOT NULL,
	"revision" bigint NOT NULL,
	"place" bigint NOT NULL,
	"doc" json,
	CONSTRAINT "restaurant_record_shop_list_id_pk" PRIMARY KEY("shop","list","id")
);
--> statement-breakpoint
CREATE TABLE "restaurant_revision" (
	"shop" text NOT NULL,
	"revision" bigint NOT NULL,
	CONSTRAINT "restaurant_revision_shop_revision_pk" PRIMARY KEY("shop","revision")
);
--> statement-breakpoint
CREATE TABLE "shop_document" (
	"shop" text NOT NULL,
	"area" text NOT NULL,
	"version" integer DEFAULT 1 NOT NULL,
	"doc" json,
	CONSTRAINT "shop_document_shop_area_pk" PRIMARY KEY("shop","area")
);
--> statement-breakpoint
CREATE TABLE "sync_receipt" (
	"shop" text NOT NULL,
	"queue_id" text NOT NULL,
	"synced_at" timestamp with time zone NOT NULL,
	"receipt" json NOT NULL,
	CONSTRAINT "sync_receipt_shop_queue_id_pk" PRIMARY KEY("shop","queue_id")
);
--> statement-breakpoint
CREATE INDEX "restaurant_record_shop_revision_index" ON "restaurant_record" USING btree ("shop","revision");--> statement-breakpoint
CREATE INDEX "restaurant_record_shop_list_place_index" ON "restaurant_record" USING btree ("shop","list","place");