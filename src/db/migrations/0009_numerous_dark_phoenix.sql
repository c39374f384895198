ALTER TABLE "tenant_member" ADD COLUMN "full_name" text;--> statement-breakpoint
ALTER TABLE "tenant_member" ADD COLUMN "phone_number" text;--> statement-breakpoint
ALTER TABLE "tenant_member" ADD COLUMN "email" text;--> statement-breakpoint
-- Whoever works in a shop today is known there as he calls himself today; an owner goes on saying it himself.
UPDATE "tenant_member" SET "full_name" = "user"."full_name", "phone_number" = "user"."phone_number",
  "email" = CASE WHEN "tenant_member"."needs_shop_password" THEN NULL ELSE "user"."email" END
  FROM "user", "role"
  WHERE "user"."id" = "tenant_member"."user_id" AND "role"."id" = "tenant_member"."role_id" AND "role"."code" <> 'OWNER';
