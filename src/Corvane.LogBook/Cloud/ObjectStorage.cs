namespace Corvane.LogBook.Cloud;

/// <summary>Puts files into the cloud's object storage.</summary>
internal sealed class ObjectStorage(CloudDeployment deployment)
{
    /// <summary>What the storage says of keys and tokens that are no good.</summary>
    private static readonly string[] WrongKeys = ["InvalidAccessKeyId", "InvalidSecurity", "InvalidToken", "ExpiredToken"];

    /// <summary>For support: the file lies there under the diver's address and its own name.</summary>
    public async Task<CloudUpload> UploadFileToS3(CredentialSource credentials, string sourcePath, string userEmail, CancellationToken cancellation = default)
    {
        var key = $"{userEmail}_{Path.GetFileName(sourcePath)}";
        var request = new CloudRequest(HttpMethod.Put, new(deployment.Objects, Uri.EscapeDataString(key)), "application/octet-stream", () => PatientFile.OpenRead(sourcePath))
        {
            SignedFor = ("s3", deployment.Region),
        };
        CloudAnswer answer;
        try
        {
            answer = await request.Send(credentials, cancellation);
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            return new(key, "Error occurred: " + ex.Message);
        }

        return new(
            key,
            answer.IsAnswered ? null
            : WrongKeys.Contains(answer.ErrorType) ? "Check the credentials: the access key or the security token is invalid."
            : "Error occurred: " + answer.Reason);
    }
}
