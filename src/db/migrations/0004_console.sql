ALTER TABLE "direct_customer_message" ADD COLUMN "claimed_at" timestamp with time zone;--> statement-breakpoint
ALTER TABLE "tenant" ADD COLUMN "city" text GENERATED ALWAYS AS (btrim(regexp_replace(regexp_replace(coalesce("address", ''), '(\s*,\s*([0-9]{6})?)+\s*$', ''), '^.*,', ''))) STORED;--> statement-breakpoint
CREATE INDEX "direct_customer_message_created_at_index" ON "direct_customer_message" USING btree ("created_at");--> statement-breakpoint
CREATE INDEX "direct_customer_message_waiting" ON "direct_customer_message" USING btree ("created_at") WHERE "delivery_status" in ('QUEUED', 'SENDING');--> statement-breakpoint
CREATE INDEX "tenant_live" ON "tenant" USING btree ("created_at") WHERE "deleted_at" is null;--> statement-breakpoint
CREATE INDEX "tenant_deleted" ON "tenant" USING btree ("deleted_at") WHERE "deleted_at" is not null;